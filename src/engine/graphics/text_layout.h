// TextComposer breaks a text into lines and computes where each character goes. The result is a TextLayout, from which Fonts
// draws the text. Nothing is rounded to pixels, so that lines break at the same places on every screen.
//
// Text is UTF-8 with some markup: [ffec8c]…[-] colours a part of the text, and [url=ADDRESS]…[/url] makes it a link. Tabs
// align values behind captions. Lines break at spaces and between Chinese or Japanese characters. The lines of centred text get
// about the same length, and rather end after a phrase.
#pragma once

#include "engine/graphics/color.h"
#include "engine/scene/math.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// What happens to text that is too long for its box. If there are more lines than allowed, Shrink makes the text smaller, and
// the others cut it off with an ellipsis.
enum class TextOverflow {
    Free,   // lines extend beyond the box
    Wrap,   // lines break at the box's width
    Shrink, // lines break, and the text becomes smaller until it fits
    Clip,   // lines that are too long end with an ellipsis
};
enum class TextEffect { None, Shadow, Outline };
// Title is a bold serif font for window titles, captions of cards and large numbers.
enum class Typeface { Text, Title };

struct TextStyle {
    float size = 36; // height of a line without the line gap, in canvas units
    Typeface font = Typeface::Text;
    bool bold = false;
    Color color;
    TextEffect effect = TextEffect::None;
    Color effectColor{0, 0, 0, 0.6f};
    float letterGap = 0, lineGap = 6;
    bool markup = true;
};

struct TextBox {
    float width = 0, height = 0; // 0: no limit
    TextOverflow overflow = TextOverflow::Free;
    int maxLines = 0;
    float alignX = 0.5f;            // 0: left, 0.5: centred, 1: right
    bool balanced = alignX == 0.5f; // the lines get about the same length
};

// Returns the text with markup that colours it.
std::string coloredText(std::string_view text, const Color &color);

// Positions are canvas units from the top left of the text, y down.
struct TextLayout {
    struct Letter {
        char32_t code;
        Vec2 position; // top left of the character's line box
        Color color;
    };
    std::vector<Letter> letters;
    Vec2 size{0};
    float letterSize = 0; // TextStyle::size, or less if the text was shrunk

    struct Link {
        Vec2 topLeft, size;
        std::string address;
        Color color; // of the first letter
    };
    std::vector<Link> links; // a link that continues on the next line has an entry for each line
    // Returns the address of the link at this position, or an empty string.
    std::string linkAt(Vec2 position) const;

    // Top left of the caret before each character of the text and after the last one.
    std::vector<Vec2> carets;
};

// Reuse a composer and its layouts if possible: they keep their memory.
class TextComposer {
public:
    // Returns the distance from this character to the next one, as a fraction of the em size.
    using Advance = std::function<float(char32_t character, const TextStyle &style)>;
    explicit TextComposer(Advance advance) : advance_(std::move(advance)) {}

    void compose(std::string_view text, const TextStyle &style, const TextBox &box, TextLayout &layout);

    static constexpr float kEm = 1 / 1.2f; // the em size, as a fraction of the line height in TextStyle::size

private:
    struct Character {
        char32_t code;
        Color color;
        int link; // index in linkAddresses_, or -1
        float advance;
    };
    struct Line {
        std::size_t begin, end;
        bool hasEllipsis = false; // after its last character
    };

    void parseMarkup(std::string_view text);
    bool parseTag(std::string_view &text, int &link);
    Character character(char32_t code, int link) const;

    void breakLines(float maxWidth);
    void balanceLines(float maxWidth);
    void keepPhrasesWhole(float maxWidth);
    bool splitsWord() const;
    bool canBreakBefore(std::size_t index) const;
    void truncate(Line &line, float maxWidth) const;
    float widthOf(const Line &line) const;
    Vec2 textSize() const;
    bool fits(float scale) const;

    void writeLayout(float scale, TextLayout &layout) const;
    void writeLine(const Line &line, Vec2 pen, float scale, TextLayout &layout) const;

    Advance advance_;
    const TextStyle *style_ = nullptr;
    const TextBox *box_ = nullptr;
    std::vector<Character> characters_; // not shrunk
    std::vector<Line> lines_;
    std::vector<Color> colors_; // stack of the open colour tags; the first one is the style's colour
    std::vector<std::string_view> linkAddresses_;
    float ellipsisWidth_ = 0;
};
