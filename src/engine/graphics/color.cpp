#include "engine/graphics/color.h"

#include <algorithm>
#include <charconv>

// Parses a colour such as "ff8000" or "#ff8000". Two further digits can follow for the opacity.
std::optional<Color> Color::fromHex(std::string_view text) {
    if (text.starts_with('#'))
        text.remove_prefix(1);
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
    const bool isNumber = error == std::errc() && end == text.data() + text.size();
    if (!isNumber || (text.size() != 6 && text.size() != 8))
        return std::nullopt;
    if (text.size() == 6)
        number = (number << 8) | 0xff; // opaque
    const auto channel = [number](int shift) { return static_cast<float>((number >> shift) & 0xff) / 255.0f; };
    return Color{channel(24), channel(16), channel(8), channel(0)};
}

std::uint32_t Color::packed() const {
    const auto byte = [](float value) { return static_cast<std::uint32_t>(std::clamp(value, 0.0f, 1.0f) * 255.0f + 0.5f); };
    return byte(r) | (byte(g) << 8) | (byte(b) << 16) | (byte(a) << 24);
}
