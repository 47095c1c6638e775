#include "base/utf8.h"

namespace {

constexpr char32_t kReplacement = 0xfffd;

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

char32_t narrow(char32_t character) {
    return character >= 0xff01 && character <= 0xff5e ? character - 0xff01 + '!' : character;
}

std::string narrow(std::string_view text) {
    std::string narrowed;
    while (!text.empty())
        appendCharacter(narrowed, narrow(nextCharacter(text)));
    return narrowed;
}
