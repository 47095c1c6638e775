// AccountGuard: what is settled before this device's account is used, made or replaced, so that nobody loses one. Each
// function tells the player what stands in the way.
#pragma once

#include "foundation/ui/dialog_box.h"

class AccountGuard {
public:
    // False while another copy of the game plays on this device. Once that has ended, its save is read.
    static bool isOpen();
    // Whether an account that came now would still be there after a restart.
    static bool canKeep();
    // A guest's account is nowhere else. `go` runs once the player gives it up, or at once when there is none.
    static void beforeReplacing(Action setPassword, Action go);
};
