// UI_Config: global flags of the user interface, and the keys that work like those of a TV remote.
#pragma once

#include "engine/platform/confirm_keys.h"

#include <algorithm>

class UI_Config {
public:
    // TV mode: the focus is visible and the player uses keys. On a television, it is always on; elsewhere, it starts with the first
    // key press and lasts until the program ends. Device::television says whether the device is a television.
    static inline bool IsTV = false;
    static inline bool IsSingle_QuickGame = false; // the player has chosen the offline quick match
    // Returns whether the player uses keys at present, and not a finger or the mouse.
    static bool keysAreInControl() { return IsTV && Input::current().lastPressWasKey(); }
    static bool confirmWentDown(const Input &input) {
        return std::ranges::any_of(kConfirmKeys, [&](KeyCode key) { return input.wentDown(key); });
    }
    // Returns the key that was pressed in this frame: an arrow, KeypadEnter for any of the confirm keys, or None.
    static KeyCode pressedKey(const Input &input) {
        if (const int direction = input.verticalWentDown(); direction != 0)
            return direction > 0 ? KeyCode::UpArrow : KeyCode::DownArrow;
        if (const int direction = input.horizontalWentDown(); direction != 0)
            return direction > 0 ? KeyCode::RightArrow : KeyCode::LeftArrow;
        return confirmWentDown(input) ? KeyCode::KeypadEnter : KeyCode::None;
    }
};
