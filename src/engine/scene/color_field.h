// Parses colours in scene files: the name of a palette colour, or six or eight hexadecimal digits.
#pragma once

#include "engine/graphics/palette.h"
#include "engine/scene/scene_class.h"

template <>
struct FieldParser<Color> {
    static bool parse(std::string_view text, Color &value) {
        if (const NamedColor *named = findColor(text))
            return value = *named, true;
        const auto color = Color::fromHex(text);
        if (color)
            value = *color;
        return color.has_value();
    }
};
