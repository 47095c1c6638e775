// The focus for keys: one flag of the whole program, on from the first press of a remote's key until the program ends.
// Whether the game runs on a television is another matter: see Device::television.
#pragma once

#include "engine/platform/confirm_keys.h"

#include <algorithm>

class UI_Config {
public:
    static inline bool IsTV = false;
    static inline bool IsSingle_QuickGame = false; // the offline quick game was chosen
    static bool confirmWentDown(const Input &input) {
        return std::ranges::any_of(kConfirmKeys, [&](KeyCode key) { return input.wentDown(key); });
    }
    // The remote's key of this frame: an arrow, or KeypadEnter for all that confirm.
    static KeyCode pressedKey(const Input &input) {
        if (const int way = input.verticalWentDown(); way != 0)
            return way > 0 ? KeyCode::UpArrow : KeyCode::DownArrow;
        if (const int way = input.horizontalWentDown(); way != 0)
            return way > 0 ? KeyCode::RightArrow : KeyCode::LeftArrow;
        return confirmWentDown(input) ? KeyCode::KeypadEnter : KeyCode::None;
    }
};
