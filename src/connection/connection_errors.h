// What the player is told when a request has failed, and whether it is worth another try.
#pragma once

#include "connection/api_result.h"

struct ConnectionErrorText {
    std::string title, content;
    bool mayRetry = false;
    bool mustUpdate = false; // this client is too old: OK opens the store and ends the game
};
// The game's own server answers nobody while this device takes no files: why it takes none; empty for any other failure.
std::string ownServersTrouble(const API_Result &result);
// lastAttempt: there is no further one.
ConnectionErrorText textOf(const API_Result &result, bool lastAttempt);
