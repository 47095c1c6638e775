#include "foundation/core/text_encoding.h"

#include <array>
#include <clocale>
#include <cstdint>
#include <cwctype>
#include <locale.h>

namespace {

constexpr std::string_view kBase64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<std::int8_t, 256> base64Values() {
    std::array<std::int8_t, 256> values{};
    values.fill(-1);
    for (std::size_t i = 0; i < kBase64Digits.size(); i++)
        values[static_cast<unsigned char>(kBase64Digits[i])] = static_cast<std::int8_t>(i);
    return values;
}

} // namespace

std::string validUtf8(std::string_view bytes) {
    std::string text;
    text.reserve(bytes.size());
    while (!bytes.empty())
        appendCharacter(text, nextCharacter(bytes));
    return text;
}

std::string upperCase(std::string_view text) {
    // This locale knows the letters of all scripts. The locale of the process might not.
    static const locale_t allScripts = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string upper;
    upper.reserve(text.size());
    while (!text.empty()) {
        const auto letter = static_cast<std::wint_t>(nextCharacter(text));
        appendCharacter(upper, allScripts ? towupper_l(letter, allScripts) : std::towupper(letter));
    }
    return upper;
}

std::string base64Encode(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        const std::string_view group = bytes.substr(i, 3);
        std::uint32_t bits = 0;
        for (std::size_t k = 0; k < 3; k++)
            bits = bits << 8 | (k < group.size() ? static_cast<unsigned char>(group[k]) : 0);
        for (std::size_t k = 0; k < 4; k++)
            text += k <= group.size() ? kBase64Digits[bits >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

std::optional<std::string> base64Decode(std::string_view text) {
    static constexpr auto kValues = base64Values();
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    int digits = 0, padding = 0;
    for (const char c : text) {
        if (isWhiteSpace(c))
            continue;
        const int value = c == '=' ? 0 : kValues[static_cast<unsigned char>(c)];
        padding += c == '=';
        if (value < 0 || padding > 2 || (padding > 0 && (c != '=' || digits < 2)))
            return std::nullopt;
        bits = bits << 6 | static_cast<std::uint32_t>(value);
        if (++digits < 4)
            continue;
        for (int k = 0; k < 3 - padding; k++)
            bytes += static_cast<char>(bits >> (16 - 8 * k));
        digits = 0;
    }
    if (digits != 0)
        return std::nullopt;
    return bytes;
}

std::string_view trimmed(std::string_view text) {
    return trimmed(text, " \t\n\v\f\r");
}

std::string_view trimmed(std::string_view text, std::string_view characters) {
    const std::size_t first = text.find_first_not_of(characters);
    if (first == text.npos)
        return {};
    return text.substr(first, text.find_last_not_of(characters) - first + 1);
}
