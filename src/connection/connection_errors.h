// The texts that players read when a request has failed, and what they can do about it.
#pragma once

#include "connection/api_result.h"
#include "foundation/ui/dialog_box.h"

struct ConnectionErrorText {
    std::string title, content;
    bool canRetry = false;
    bool requiresUpdate = false; // this version of the game is too old: OK opens the store and ends the game
    std::string picture = canRetry ? "warning" : "host"; // for BoxMessage. If nothing is broken, the host explains why something is not possible
};
// Returns why the local server could not answer although it runs: this device cannot store files. Returns an empty text for
// every other error.
std::string localStorageError(const API_Result &result);
ConnectionErrorText describeError(const API_Result &result, bool isLastAttempt);

// Tells the player why the game has refused the server (see API_Result::securityProblem). If the server has another key than before, the
// player can accept the new one. The request can then be sent again: onAccepted runs. In all other cases, onRefused runs, which may be nullptr.
void showSecurityProblem(SecurityProblem problem, Action onAccepted, Action onRefused);
