// reportLastMatch: tells the server, behind the player's back, what was left to tell when the program or the line ended
// right after a match: its best hand and the missions that it has moved. The menu begins with it, and so does the next match.
#pragma once

void reportLastMatch();
