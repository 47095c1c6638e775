// The focus for keys: one flag of the whole program, on from the first press of a remote's key until the program ends.
// Whether the game runs on a television is another matter: see Device::television.
#pragma once

#include "engine/platform/input.h"

#include <algorithm>
#include <array>

class UI_Config {
public:
    static inline bool IsTV = false;
    static inline bool IsSingle_QuickGame = false; // the offline quick game was chosen
    // The keys of a remote: four arrows, and those that all confirm.
    static constexpr std::array usedKeyCodes = {KeyCode::LeftArrow, KeyCode::RightArrow, KeyCode::UpArrow, KeyCode::DownArrow,
                                                KeyCode::KeypadEnter, KeyCode::Return, KeyCode::Space, KeyCode::JoystickButton0};
    static bool confirmWentDown(const Input &input) {
        return std::ranges::any_of(usedKeyCodes.begin() + 4, usedKeyCodes.end(), [&](KeyCode key) { return input.wentDown(key); });
    }
};
