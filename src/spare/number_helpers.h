// Small conversions of numbers: variants and actions as text, blends, Roman numerals.
#pragma once

#include "rules/tile.h"

#include <algorithm>
#include <string>
#include <string_view>

class MJTypeExtension {
public:
    static std::string ToStr(MJ_TYPE mj) { return std::to_string(static_cast<int>(mj)); }
};

// An action code as the table protocol writes it: its number.
class actionExtension {
public:
    template <class Action>
    static std::string ToStr(Action action) { return std::to_string(static_cast<int>(action)); }
};

class MathLib {
public:
    // From the clamped value towards `min`, by `max` as a share.
    static float ClampLerp(float val, float min, float max) {
        const float c = std::clamp(val, min, std::max(min, max));
        return c + (min - c) * std::clamp(max, 0.0f, 1.0f);
    }
    static float BoundedLerp(float val, float max, float factor) { return std::min(val, max) * factor; }
};

class RomanConvertor {
public:
    static std::string To(int number);      // nothing for 0 and below
    static int From(std::string_view roman); // does not check the numeral's form; other letters count nothing
};
