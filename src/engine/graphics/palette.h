// The palette: named colours for texts and lights, used in scene files and in code.
//
//     <label color="ink"/>          label.setColor(namedColor("ink"));
//
// An unknown name is an error: in code when it is compiled, in a scene file when it is loaded.
#pragma once

#include "engine/graphics/color.h"

#include <stdexcept>

struct NamedColor {
    std::string_view name;
    std::uint32_t rgb;
    constexpr operator Color() const {
        const auto channel = [this](int shift) { return static_cast<float>((rgb >> shift) & 0xff) / 255.0f; };
        return {channel(16), channel(8), channel(0), 1};
    }
};

inline constexpr NamedColor kPalette[] = {
    // On paper and ivory.
    {"ink", 0x2a1c17},
    {"fadedInk", 0x7d6248},  // less important texts: dates, units, hints
    {"redInk", 0x8f2414},    // numbers, losses, the open tab
    {"wonInk", 0x14694a},    // gains
    {"linkInk", 0x1d5c46},   // links, which are also underlined
    {"vermilion", 0xc8402c}, // the red of a seal: marks and carets

    // On lacquer, wood and buttons.
    {"cream", 0xfff0d0},
    {"sand", 0xf4e6c8},      // longer texts
    {"paleGold", 0xffe2a0},  // titles
    {"gold", 0xffd978},      // numbers
    {"fadedGold", 0xc9b48a}, // less important texts

    // Over the table, with an outline.
    {"won", 0xffd959},   // points that a player gains
    {"paid", 0xbfd9ff},  // points that a player loses
    {"dusk", 0x301010},  // the outline
    {"alarm", 0xff4033}, // few tiles are left in the wall; a discard after which the hand can win
    {"calm", 0x73bfff},  // a discard after which the hand waits for tiles that are gone or worth too little

    // Lights and materials.
    {"lamplight", 0xffcf70},
    {"ivory", 0xf6f2e6},
};

// Returns the index in kPalette, or std::size(kPalette) if there is no such colour.
constexpr std::size_t colorIndex(std::string_view name) {
    std::size_t index = 0;
    while (index < std::size(kPalette) && kPalette[index].name != name)
        ++index;
    return index;
}

// Returns nullptr if there is no such colour.
constexpr const NamedColor *findColor(std::string_view name) {
    const std::size_t index = colorIndex(name);
    return index < std::size(kPalette) ? kPalette + index : nullptr;
}

consteval Color namedColor(std::string_view name) {
    const std::size_t index = colorIndex(name);
    return index < std::size(kPalette) ? Color(kPalette[index]) : throw std::invalid_argument("no such colour");
}
