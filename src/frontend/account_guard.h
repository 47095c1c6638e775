// AccountGuard: checks to run before the account on this device is used, created or replaced, so that no player loses an account.
// The functions show a message if there is a problem.
#pragma once

#include "foundation/ui/dialog_box.h"

class AccountGuard {
public:
    // Locks the folder with the player's data. Returns false if another copy of the game is using it. After that copy has
    // ended, this function reloads the data that it has saved.
    static bool acquire();
    // Saves the player's data to find out whether a new account could be saved, too. Returns false if that fails.
    static bool ensureSavingWorks();
    // Asks the player whether to replace the current account, which is lost if it has no password. Runs one of the callbacks,
    // or onConfirmed at once if there is no account.
    static void confirmReplacement(Action setPassword, Action onConfirmed);
};
