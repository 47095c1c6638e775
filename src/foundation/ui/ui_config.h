// TV mode: one flag of the whole program, on from the first press of a remote's key until the program ends.
#pragma once

#include "engine/platform/input.h"

#include <array>

class UI_Config {
public:
    static inline bool IsTV = false;
    static inline bool IsSingle_QuickGame = false; // the offline quick game was chosen
    static constexpr std::array usedKeyCodes = {KeyCode::LeftArrow, KeyCode::RightArrow, KeyCode::UpArrow, KeyCode::DownArrow,
                                                KeyCode::KeypadEnter, KeyCode::Return, KeyCode::Space, KeyCode::JoystickButton0};
};
