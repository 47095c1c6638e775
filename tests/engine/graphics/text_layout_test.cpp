#include "engine/graphics/text_layout.h"

#include "base/utf8.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Letters are 10 units wide, Chinese characters 20, and lines 24 high with 6 between them.
struct TextLayoutTest : testing::Test {
    TextComposer composer{[](char32_t c, const TextStyle &) { return c >= 0x2000 ? 1.0f : 0.5f; }};
    TextStyle style;
    TextLayout layout;
    TextLayoutTest() { style.size = 24; }

    // Lays out a text and returns its lines, separated by "/".
    std::string lines(std::string_view text, const TextBox &box) {
        composer.compose(text, style, box, layout);
        std::string all;
        float top = 0;
        for (const TextLayout::Letter &letter : layout.letters) {
            if (letter.position.y > top)
                all += '/';
            top = letter.position.y;
            appendCharacter(all, letter.code);
        }
        return all;
    }
};

// A letter is 10 units wide, a Chinese character 20. "/" separates the lines of the result.
TEST_F(TextLayoutTest, BreaksLinesWhereReadersExpectIt) {
    constexpr TextOverflow wrap = TextOverflow::Wrap, clip = TextOverflow::Clip, free = TextOverflow::Free;
    const struct {
        const char *text;
        float width;
        TextOverflow overflow;
        int maxLines;
        const char *lines;
    } cases[] = {
        {"one two three", 80, free, 0, "one two three"},
        {"one two three", 80, wrap, 0, "one two /three"},
        {"one two three", 70, wrap, 0, "one two /three"}, // the space may be beyond the edge
        {"one two\nthree", 200, wrap, 0, "one two/three"},
        {"incomprehensible", 60, wrap, 0, "incomp/rehens/ible"},
        {"麻將牌四人", 65, wrap, 0, "麻將牌/四人"},
        {"麻將牌，四人", 65, wrap, 0, "麻將/牌，/四人"}, // no line starts with a comma
        {"麻雀しょう", 65, wrap, 0, "麻雀/しょう"},      // nor with a small kana, which belongs to the letter before it
        {"牌リプレイ", 95, wrap, 0, "牌/リプレイ"},      // foreign words stay whole
        {"麻將「牌」四", 65, wrap, 0, "麻將/「牌」/四"}, // no line ends with an opening quote
        {"一table二", 60, wrap, 0, "一/table/二"},
        {"one two three four", 150, wrap, 0, "one two /three four"}, // no single word on the last line
        {"麻將牌四人一二", 110, wrap, 0, "麻將牌四/人一二"},
        {"元寶不足，買不到這件", 130, wrap, 0, "元寶不足，/買不到這件"},     // centred lines end after phrases, even if they differ more
        {"麻將三四五六七，八九十", 130, wrap, 0, "麻將三四五六/七，八九十"}, // unless they would be too long
        {"入場要 8 銅錢", 100, wrap, 0, "入場要 /8 銅錢"},                   // a number stays with what it counts
        {"コインを受け取りますか", 170, wrap, 0, "コインを/受け取りますか"},
        {"少々お待ちください", 120, wrap, 0, "少々お待ち/ください"},
        {"/home/robin/games", 120, wrap, 0, "/home//robin/games"}, // breaks between the folders of a path
        {"at /home/robin", 60, wrap, 0, "at //home//robin"},
        {"until 2026/12/31", 100, wrap, 0, "until /2026/12/31"},
        {"one two three", 80, wrap, 1, "one tw…"},
        {"one two three", 90, clip, 0, "one two…"},
        {"one\ntwo three", 60, clip, 0, "one/two …"},
        {"fits", 40, clip, 0, "fits"},
        {"a\r\nb", 0, wrap, 0, "a/b"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(lines(c.text, {.width = c.width, .overflow = c.overflow, .maxLines = c.maxLines}), c.lines);
        EXPECT_TRUE(layout.size.x <= c.width || c.width == 0 || c.overflow == free) << c.text;
    }
}

// [rrggbb] and [rrggbbaa] change the colour, [-] returns to the previous one.
TEST_F(TextLayoutTest, AppliesColourTagsAndShowsUnknownTagsAsText) {
    EXPECT_EQ(lines("a[ff0000]b[0000ff80]c[-]d[-]e[-]f[x][]", {}), "abcdef[x][]");
    const Color red{1, 0, 0, 1}, white;
    const auto colorAt = [&](std::size_t i) { return layout.letters[i].color; };
    EXPECT_EQ(colorAt(0), white);
    EXPECT_EQ(colorAt(1), red);
    EXPECT_NEAR(colorAt(2).a, 0.5f, 0.01f);
    EXPECT_EQ(colorAt(3), red);
    EXPECT_EQ(colorAt(4), white);
    EXPECT_EQ(colorAt(5), white) << "a closing tag without an opening one";
    style.markup = false;
    EXPECT_EQ(lines("[ff0000]b", {}), "[ff0000]b");
}

// A letter is 10 units wide, and a line 30 high with its distance to the next one.
TEST_F(TextLayoutTest, FindsALinkOnEachOfItsLines) {
    EXPECT_EQ(lines("see [url=here]this page[/url] or [url=there]that[/url]", {.width = 80, .overflow = TextOverflow::Wrap, .alignX = 0}),
              "see this /page or /that");
    const std::pair<Vec2, const char *> cases[] = {{{5, 5}, ""}, {{45, 5}, "here"}, {{75, 20}, "here"}, {{5, 35}, "here"}, {{55, 35}, ""}, {{5, 65}, "there"}, {{45, 65}, ""}, {{5, 95}, ""}};
    for (const auto &[position, address] : cases)
        EXPECT_EQ(layout.linkAt(position), address) << position.x << " " << position.y;
}

// At its full size, a letter is 10 units wide and 24 high.
TEST_F(TextLayoutTest, ShrinksTextJustEnoughToFit) {
    const auto letterSize = [&](const char *text, Vec2 boxSize, int maxLines = 0) {
        lines(text, {.width = boxSize.x, .height = boxSize.y, .overflow = TextOverflow::Shrink, .maxLines = maxLines});
        return layout.letterSize;
    };
    EXPECT_EQ(letterSize("four", {40, 24}), 24);
    for (const auto &[text, boxSize] : {std::pair("fourteen ways", Vec2(100, 24)), std::pair("fourteen ways to win", Vec2(90, 44))}) {
        const float size = letterSize(text, boxSize);
        EXPECT_LT(size, 24);
        EXPECT_GT(size, 12) << "smaller than necessary";
        EXPECT_LE(layout.size.x, boxSize.x + 0.5f);
        EXPECT_LE(layout.size.y, boxSize.y + 0.5f);
    }
    EXPECT_LT(letterSize("fourteen ways", {100, 0}, 1), 24);
    EXPECT_EQ(lines("Tournaments", {.width = 100, .overflow = TextOverflow::Shrink, .maxLines = 2}), "Tournaments") << "a word is split";
    EXPECT_GT(letterSize("a text that has no room at all", {20, 10}, 1), 5) << "unreadably small";
    EXPECT_EQ(layout.letters.back().code, U'…') << "the end should be cut off instead";
}

// "Starts", "Entry" and other captions have different lengths, but their values stand below each other.
TEST_F(TextLayoutTest, TabsAlignValuesBehindTheirCaptions) {
    lines("ab\tx\n中\ty\nlonger than one tab\tz", {.alignX = 0});
    const auto xOf = [this](char32_t code) { return std::ranges::find(layout.letters, code, &TextLayout::Letter::code)->position.x; };
    EXPECT_GT(xOf('x'), 20);
    EXPECT_EQ(xOf('y'), xOf('x'));
    EXPECT_EQ(xOf('z'), 2 * xOf('x')); // at the second tab stop
}

// A caret is a position for typing. A letter is 10 units wide, a Chinese character 20, and a line 30 high.
TEST_F(TextLayoutTest, HasACaretBeforeEachCharacterAndAfterTheLastOne) {
    lines("ab\nc中", {.alignX = 0});
    EXPECT_EQ(layout.carets, (std::vector<Vec2>{{0, 0}, {10, 0}, {20, 0}, {0, 30}, {10, 30}, {30, 30}}));
    lines("", {});
    EXPECT_EQ(layout.carets.size(), 1u);
}

} // namespace
