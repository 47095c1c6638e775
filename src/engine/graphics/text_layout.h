// Text layout: reads a text's markup, breaks its lines and says where each character goes. Nothing is drawn for it, and
// the lines break alike on every screen.
//
// Text is UTF-8 with a little markup: [ffec8c]…[-] colours, [url=ADDRESS]…[/url] marks a link. Lines break at
// spaces and between Chinese or Japanese characters; centred lines are about as long as each other.
#pragma once

#include "engine/graphics/color.h"
#include "engine/scene/math.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// What does not fit: runs on; goes into further lines; becomes smaller, in as many lines as there is room for; ends with
// dots. Lines beyond the allowed number shrink the text, or end it with dots.
enum class TextOverflow { Free, Wrap, Shrink, Clip };
enum class TextEffect { None, Shadow, Outline };
// Title: serifs, always bold, for windows' titles, captions of cards and large numbers.
enum class Typeface { Text, Title };

struct TextStyle {
    float size = 36; // units from one line to the next, less the line gap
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
    float alignX = 0.5f; // 0 left, 1 right
};

// Places are units, y down, from the text's own top left.
struct TextLayout {
    struct Letter {
        char32_t code;
        Vec2 place; // the left top of its line
        Color color;
    };
    std::vector<Letter> letters;
    Vec2 size{0};
    float letterSize = 0; // below the style's when the text was shrunk into its box

    struct Link {
        Vec2 topLeft, size;
        std::string address;
        Color color; // of its first letter
    };
    std::vector<Link> links; // one for each line that it runs through
    // The link at a place, or the empty text.
    std::string linkAt(Vec2 place) const;

    // Before each character of the text and after the last one: the caret's left top.
    std::vector<Vec2> carets;
};

// Makes layouts. It keeps its memory from one to the next, and so does a layout that is made again.
class TextComposer {
public:
    // How far the next character stands behind this one, in parts of the em.
    using Advance = std::function<float(char32_t character, const TextStyle &style)>;
    explicit TextComposer(Advance advance) : advance_(std::move(advance)) {}

    void compose(std::string_view text, const TextStyle &style, const TextBox &box, TextLayout &layout);

    static constexpr float kEm = 1 / 1.2f; // of the size of a style

private:
    struct Character {
        char32_t code;
        Color color;
        int link; // index of its address, or -1
        float advance;
    };
    struct Line {
        std::size_t begin, end;
        bool dots = false; // behind its last character
    };

    void read(std::string_view text);
    bool readMark(std::string_view &text, int &link);
    Character character(char32_t code, int link) const;

    void breakLines(float room);
    void evenLines(float room);
    bool tearsWord() const;
    bool mayBreakBefore(std::size_t index) const;
    void endWithDots(Line &line, float room) const;
    float widthOf(const Line &line) const;
    Vec2 extent() const;
    bool fits(float scale) const;

    void place(float scale, TextLayout &layout) const;
    void placeLine(const Line &line, Vec2 pen, float scale, TextLayout &layout) const;

    Advance advance_;
    const TextStyle *style_ = nullptr;
    const TextBox *box_ = nullptr;
    std::vector<Character> characters_; // as large as the style says
    std::vector<Line> lines_;
    std::vector<Color> colors_;
    std::vector<std::string_view> addresses_;
    float dots_ = 0; // their width
};
