// Shows the replay of a ranked hand. `replayCall` fetches it from the game server. In the menu the player confirms first and may have to
// watch a video.
#pragma once

#include "connection/server_call.h"
#include "data/store/player_store.h"

void watchReplay(ReplayType type, ServerCall replayCall);
