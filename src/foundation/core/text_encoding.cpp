#include "foundation/core/text_encoding.h"

#include <array>
#include <clocale>
#include <cstdint>
#include <cwctype>
#include <locale.h>

namespace {

constexpr char32_t kReplacement = 0xfffd;
constexpr std::string_view kBase64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<std::int8_t, 256> base64Values() {
    std::array<std::int8_t, 256> values{};
    values.fill(-1);
    for (std::size_t i = 0; i < kBase64.size(); i++)
        values[static_cast<unsigned char>(kBase64[i])] = static_cast<std::int8_t>(i);
    return values;
}

} // namespace

char32_t nextCharacter(std::string_view &text) {
    const auto first = static_cast<unsigned char>(text[0]);
    text.remove_prefix(1);
    if (first < 0x80)
        return first;
    // The range of the second byte keeps out overlong forms, surrogates and numbers beyond U+10FFFF.
    int more = 0;
    unsigned char low = 0x80, high = 0xbf;
    char32_t character = 0;
    if (first >= 0xc2 && first <= 0xdf) {
        more = 1, character = first & 0x1f;
    } else if (first >= 0xe0 && first <= 0xef) {
        more = 2, character = first & 0x0f;
        low = first == 0xe0 ? 0xa0 : 0x80;
        high = first == 0xed ? 0x9f : 0xbf;
    } else if (first >= 0xf0 && first <= 0xf4) {
        more = 3, character = first & 0x07;
        low = first == 0xf0 ? 0x90 : 0x80;
        high = first == 0xf4 ? 0x8f : 0xbf;
    } else {
        return kReplacement;
    }
    for (; more > 0; more--, low = 0x80, high = 0xbf) {
        const auto byte = text.empty() ? '\0' : static_cast<unsigned char>(text[0]);
        if (byte < low || byte > high)
            return kReplacement;
        character = character << 6 | (byte & 0x3f);
        text.remove_prefix(1);
    }
    return character;
}

void appendCharacter(std::string &text, char32_t c) {
    const auto tail = [&](int shift) { text += static_cast<char>(0x80 | (c >> shift & 0x3f)); };
    if (c < 0x80) {
        text += static_cast<char>(c);
    } else if (c < 0x800) {
        text += static_cast<char>(0xc0 | c >> 6);
        tail(0);
    } else if (c < 0x10000) {
        text += static_cast<char>(0xe0 | c >> 12);
        tail(6), tail(0);
    } else {
        text += static_cast<char>(0xf0 | c >> 18);
        tail(12), tail(6), tail(0);
    }
}

std::string validUtf8(std::string_view bytes) {
    std::string text;
    text.reserve(bytes.size());
    while (!bytes.empty())
        appendCharacter(text, nextCharacter(bytes));
    return text;
}

std::size_t utf16Length(std::string_view text) {
    std::size_t length = 0;
    while (!text.empty())
        length += nextCharacter(text) >= 0x10000 ? 2 : 1;
    return length;
}

std::string upperCase(std::string_view text) {
    // Letters of all scripts, whatever the process's own locale is.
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
            text += k <= group.size() ? kBase64[bits >> (18 - 6 * k) & 63] : '=';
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
