#include "engine/graphics/color.h"

#include <algorithm>
#include <charconv>

std::optional<Color> Color::fromHex(std::string_view text) {
    if (text.starts_with('#'))
        text.remove_prefix(1);
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
    if (error != std::errc() || end != text.data() + text.size() || (text.size() != 6 && text.size() != 8))
        return std::nullopt;
    if (text.size() == 6)
        number = (number << 8) | 0xff;
    const auto part = [number](int shift) { return static_cast<float>((number >> shift) & 0xff) / 255.0f; };
    return Color{part(24), part(16), part(8), part(0)};
}

std::uint32_t Color::packed() const {
    const auto byte = [](float value) { return static_cast<std::uint32_t>(std::clamp(value, 0.0f, 1.0f) * 255.0f + 0.5f); };
    return byte(r) | (byte(g) << 8) | (byte(b) << 16) | (byte(a) << 24);
}
