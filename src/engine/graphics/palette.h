// The palette: the colours of texts and lights, by the names that layouts and code know them by.
//
//     <label color="ink"/>          label.setColor(namedColor("ink"));
//
// A name that is not here is an error: in code when it is compiled, in a layout when it is loaded.
#pragma once

#include "engine/graphics/color.h"

#include <stdexcept>

struct NamedColor {
    std::string_view name;
    std::uint32_t rgb;
    constexpr operator Color() const {
        const auto part = [this](int shift) { return static_cast<float>((rgb >> shift) & 0xff) / 255.0f; };
        return {part(16), part(8), part(0), 1};
    }
};

inline constexpr NamedColor kPalette[] = {
    // On paper and ivory.
    {"ink", 0x2a1c17},
    {"fadedInk", 0x7d6248}, // what stands beside it: dates, units, hints
    {"redInk", 0x8f2414},   // figures, and what is one's own
    {"wonInk", 0x14694a},
    {"linkInk", 0x1d5c46},  // underlined: it opens a page
    {"vermilion", 0xc8402c}, // the seal's red: marks and carets

    // On lacquer, wood and buttons.
    {"cream", 0xfff0d0},
    {"sand", 0xf4e6c8},      // longer texts
    {"paleGold", 0xffe2a0},  // titles
    {"gold", 0xffd978},      // figures
    {"fadedGold", 0xc9b48a}, // what stands beside them

    // Over the table, with an outline.
    {"won", 0xffd959},
    {"paid", 0xbfd9ff},
    {"dusk", 0x301010}, // the outline
    {"alarm", 0xff4033}, // few are left; a wait that is worth a win
    {"calm", 0x73bfff},

    // Lights and materials.
    {"lamplight", 0xffcf70},
    {"ivory", 0xf6f2e6},
};

// Its place in the palette; that of its end: there is no such colour.
constexpr std::size_t placeOfColor(std::string_view name) {
    std::size_t place = 0;
    while (place < std::size(kPalette) && kPalette[place].name != name)
        ++place;
    return place;
}

constexpr const NamedColor *findColor(std::string_view name) {
    const std::size_t place = placeOfColor(name);
    return place < std::size(kPalette) ? kPalette + place : nullptr;
}

consteval Color namedColor(std::string_view name) {
    const std::size_t place = placeOfColor(name);
    return place < std::size(kPalette) ? Color(kPalette[place]) : throw std::invalid_argument("no such colour");
}
