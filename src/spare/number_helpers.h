// Small helpers for numbers: variants and actions as text, interpolation, Roman numerals.
#pragma once

#include "rules/tile.h"

#include <algorithm>
#include <string>
#include <string_view>

class MJTypeExtension {
public:
    static std::string ToStr(MJ_TYPE mj) { return std::to_string(static_cast<int>(mj)); }
};

// Returns the number of an action as text, as in the messages of the table protocol.
class actionExtension {
public:
    template <class Action>
    static std::string ToStr(Action action) { return std::to_string(static_cast<int>(action)); }
};

class MathLib {
public:
    // Clamps the value to the range and then moves it towards `min`. `max` has two meanings: it is also the fraction of the distance to
    // move, so if it is 1 or more, the result is `min`.
    static float ClampLerp(float val, float min, float max) {
        const float c = std::clamp(val, min, std::max(min, max));
        return c + (min - c) * std::clamp(max, 0.0f, 1.0f);
    }
    static float BoundedLerp(float val, float max, float factor) { return std::min(val, max) * factor; }
};

class RomanConvertor {
public:
    static std::string To(int number);       // empty for 0 and negative numbers
    static int From(std::string_view roman); // ignores other letters, and accepts numerals in an unusual form
};
