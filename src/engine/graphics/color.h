// Color: red, green, blue and opacity, each from 0 to 1.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr Color white() { return {}; }
    static constexpr Color clear() { return {0, 0, 0, 0}; }
    // Parses RRGGBB or RRGGBBAA, with or without "#".
    static std::optional<Color> fromHex(std::string_view text);

    constexpr Color operator*(const Color &other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    constexpr Color withAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr bool operator==(const Color &) const = default;

    // Four bytes in the order r, g, b, a in memory, as in vertices and pictures.
    std::uint32_t packed() const;
};

// Returns `from` at amount 0 and `to` at amount 1.
constexpr Color mix(const Color &from, const Color &to, float amount) {
    return {from.r + (to.r - from.r) * amount, from.g + (to.g - from.g) * amount, from.b + (to.b - from.b) * amount,
            from.a + (to.a - from.a) * amount};
}
