// Lets scene files give colours: six or eight hexadecimal digits.
#pragma once

#include "engine/graphics/color.h"
#include "engine/scene/scene_class.h"

template <>
struct FieldText<Color> {
    static bool read(std::string_view text, Color &value) {
        const auto color = Color::fromHex(text);
        return color ? (value = *color, true) : false;
    }
};
