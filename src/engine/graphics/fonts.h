// Fonts: turns text into placed glyphs, which come from shared textures where each glyph is drawn only once per size.
//
// Text is UTF-8 with a little markup: [ffec8c]…[-] colours, [url=ADDRESS]…[/url] marks a link. Lines break at
// spaces and between Chinese or Japanese characters.
#pragma once

#include "engine/graphics/renderer.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What does not fit: runs on; goes into further lines; becomes smaller, in as many lines as there is room for; ends with
// dots. Lines beyond the allowed number shrink the text, or end it with dots.
enum class TextOverflow { Free, Wrap, Shrink, Clip };
enum class TextEffect { None, Shadow, Outline };

struct TextStyle {
    float size = 36; // units from one line to the next, less the line gap
    bool bold = false;
    Color color;
    TextEffect effect = TextEffect::None;
    Color effectColor{0, 0, 0, 0.6f};
    float letterGap = 0, lineGap = 6;
    bool markup = true;
    bool operator==(const TextStyle &) const = default;
};

struct TextBox {
    float width = 0, height = 0; // 0: no limit
    TextOverflow overflow = TextOverflow::Free;
    int maxLines = 0;
    float alignX = 0.5f; // 0 left, 1 right
    bool operator==(const TextBox &) const = default;
};

struct PlacedGlyph {
    Texture *texture = nullptr;
    Vec2 topLeft{0}, size{0}; // units, y down from the text's own top left
    Vec4 uv{0};
    Color color;
};

struct TextLayout {
    std::vector<PlacedGlyph> glyphs;
    Vec2 size{0};
    float scale = 1; // below 1 when the text was shrunk into its box
    bool complete = true; // false: there was no room for all lines

    struct Link {
        Vec2 topLeft, size;
        std::string address;
    };
    std::vector<Link> links;
    // The link at a place, or the empty text.
    std::string linkAt(Vec2 place) const;

    // Before each character of the text and after the last one: the caret's left top.
    std::vector<Vec2> carets;
};

class Fonts {
public:
    Fonts();
    ~Fonts();

    // The faces of the collection follow the language: "zh-TW", "zh-CN", "ja", anything else.
    void setLanguage(std::string_view cultureCode);
    // Goes up when earlier layouts are no longer right.
    std::uint32_t version() const { return version_; }

    // `density` is how many pixels of the screen one unit covers.
    TextLayout layout(std::string_view text, const TextStyle &style, const TextBox &box, float density);

    static Fonts &current();
    static Fonts *setCurrent(Fonts *fonts);

private:
    struct Face;
    struct Glyph {
        Texture *texture = nullptr;
        Vec2 offset{0}, size{0}; // pixels
        Vec4 uv{0};
        float advance = 0;
    };
    struct Page {
        TextureRef texture;
        int x = 0, y = 0, rowHeight = 0;
    };
    class Composer;

    Face &face(bool bold, int pixels);
    const Glyph &glyph(char32_t character, bool bold, int pixels, int outline);
    void place(Glyph &glyph, const Picture &picture);

    std::unique_ptr<Face> faces_[2];
    std::map<std::uint64_t, Glyph> glyphs_;
    std::vector<Page> pages_;
    int faceIndex_ = 3;
    std::uint32_t version_ = 1;
};

// The next character of a UTF-8 text; a malformed byte reads as U+FFFD.
char32_t nextCharacter(std::string_view text, std::size_t &at);
