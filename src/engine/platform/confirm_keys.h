// The keys that confirm, whichever device has them: keyboard, remote or gamepad.
#pragma once

#include "engine/platform/input.h"

#include <array>

inline constexpr std::array kConfirmKeys{KeyCode::KeypadEnter, KeyCode::Return, KeyCode::Space, KeyCode::JoystickButton0};
