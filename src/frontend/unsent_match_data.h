#pragma once

// Sends what could not be sent after the last match because the program ended or the connection failed: the player's best hand
// and the progress of missions. It runs in the background when the main menu opens and before the next match starts.
void sendUnsentMatchData();
