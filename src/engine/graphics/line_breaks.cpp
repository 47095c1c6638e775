#include "engine/graphics/line_breaks.h"

#include <algorithm>

namespace {

// Characters that must not start a line, and characters that must not end one.
constexpr std::u32string_view kNotAtLineStart = U" ,.!?:;)]}%、。，．・：；？！゛゜ヽヾゝゞ々ーぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ’”）〕］｝〉》」』】…‥";
constexpr std::u32string_view kNotAtLineEnd = U"([{‘“（〔［｛〈《「『【";

constexpr std::u32string_view kPunctuation = U"、。，．：；？！）"; // at the end of a phrase

// Japanese words that often follow others without a Chinese character between them.
constexpr std::u32string_view kCommonWords[] = {U"ください", U"ございます", U"でき"};

bool isDigit(char32_t c) {
    return c >= '0' && c <= '9';
}

bool isWide(char32_t c) {
    return (c >= 0x2E80 && c < 0xA4D0) || (c >= 0xAC00 && c < 0xD7B0) || (c >= 0xF900 && c < 0xFB00) || (c >= 0xFE30 && c < 0xFE50) ||
           (c >= 0xFF00 && c < 0xFFF0) || c >= 0x20000;
}

// Foreign words in Japanese, such as リプレイ, are written in katakana and stay in one line.
bool isKatakana(char32_t c) {
    return (c >= U'ァ' && c <= U'ヺ') || c == U'ー';
}

bool isHiragana(char32_t c) {
    return c >= U'ぁ' && c <= U'ん';
}

bool isIn(std::u32string_view characters, char32_t c) {
    return characters.find(c) != characters.npos;
}

} // namespace

bool canBreakBetween(char32_t before, char32_t after) {
    if (before == ' ')
        return after != ' ';
    // After a slash in a path, but not in a date such as 2026/12/31.
    const bool isInPath = before == '/' && after != '/' && after != ' ' && !isDigit(after);
    const bool isInWord = (isKatakana(before) && isKatakana(after)) || (isDigit(before) && isWide(after)); // a number stays with what it counts: 2枚
    return (isInPath || isWide(before) || isWide(after)) && !isInWord && !isIn(kNotAtLineStart, after) && !isIn(kNotAtLineEnd, before);
}

bool endsPhrase(std::u32string_view text, std::size_t end) {
    const char32_t before = text[end - 1], after = text[end];
    const char32_t beforeThat = end > 1 ? text[end - 2] : 0, afterThat = end + 1 < text.size() ? text[end + 1] : 0;
    if (isIn(kPunctuation, before))
        return true;
    if (!isWide(before) || !isWide(after)) {
        const bool isLatinText = !isWide(before) && !isWide(after) && !isWide(beforeThat);
        return isLatinText; // in Chinese text, a number belongs to what it counts, as in 8 個
    }
    // In Japanese, a noun is followed by a particle, such as を in アカウントを読み込む. A single hiragana in a verb, such as the み, is none.
    const bool isParticle = isIn(U"はがをにのとでもへ", before) && !isHiragana(beforeThat);
    constexpr std::u32string_view kPolitePrefixes = U"おご"; // as in お待ち
    if (isHiragana(before) && !isHiragana(after)) {
        const bool isLongEnding = isHiragana(beforeThat) && !isIn(kPolitePrefixes, before); // as in まだ, before the next word
        return isParticle || isLongEnding;
    }
    const bool startsWord = (isIn(kPolitePrefixes, after) && !isHiragana(afterThat)) ||
                            std::ranges::any_of(kCommonWords, [&](std::u32string_view word) { return text.substr(end).starts_with(word); });
    const bool continuesWord = isIn(U"はもでりるきすしっ", after); // as in には and 上がる
    return startsWord || (isParticle && !continuesWord);
}
