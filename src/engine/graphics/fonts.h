// Fonts: lays out texts and renders their letters. Each letter is rendered in exactly the size that it has on the screen, so
// that it is sharp, and stored in a shared texture, where later texts find it.
#pragma once

#include "base/replaceable.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/text_layout.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct PlacedGlyph {
    Texture *texture = nullptr;
    Vec2 topLeft{0}, size{0}; // canvas units from the top left of the text, y down
    Vec4 uv{0};
    Color color;
};

class Fonts : public Replaceable<Fonts> {
public:
    Fonts();
    ~Fonts();

    // Returns the path of a required font file that is not installed, or an empty string.
    static std::string missingFile();

    // Some characters look different in each language. Knows "zh-CN" and "ja"; everything else gets the traditional Chinese
    // shapes.
    void setLanguage(std::string_view cultureCode);
    // Changes when earlier layouts have become wrong and the textures of earlier glyphs are gone.
    std::uint32_t version() const { return version_; }

    void layOut(std::string_view text, const TextStyle &style, const TextBox &box, TextLayout &layout);
    // Returns the glyphs that show the layout, for a screen on which a canvas unit covers `density` pixels. The result is
    // valid until the next call.
    std::span<const PlacedGlyph> renderGlyphs(const TextLayout &layout, const TextStyle &style, float density);
    // Removes all glyphs when most of them belong to texts that are no longer shown. Call this only while no glyph is in use,
    // at the start of a frame.
    void discardUnusedGlyphs();
    std::size_t pageCount() const { return pages_.size(); }

private:
    struct Library;
    class Face;
    struct Glyph {
        Texture *texture = nullptr; // nullptr: nothing to draw, as for a space
        Vec2 offset{0}, size{0};    // pixels; the offset is from the pen on the baseline to the top left
        Vec4 uv{0};
    };
    // A texture that is filled with glyphs row by row.
    struct Page {
        TextureRef texture;
        int x = 0, y = 0, rowHeight = 0; // where the next glyph goes
    };

    Face &face(std::size_t file);
    float advance(char32_t character, std::size_t file);
    const Glyph &glyph(char32_t character, std::size_t file, int size, int subpixel, int outline);
    void store(Glyph &glyph, const Picture &picture);
    void removeAllGlyphs();

    std::unique_ptr<Library> library_;
    std::unique_ptr<Face> faces_[3]; // regular, bold, title
    std::unordered_map<std::uint64_t, float> advances_;
    std::unordered_map<std::uint64_t, Glyph> glyphs_;
    std::vector<Page> pages_;
    std::size_t pagesNeeded_ = 1;   // how many pages the visible texts filled in the frame after the last removal
    bool hasRemovedGlyphs_ = false; // since the last discardUnusedGlyphs()
    TextComposer composer_;
    std::vector<PlacedGlyph> placedGlyphs_; // the result of renderGlyphs()
    int faceIndex_ = 3;                     // of the language's shapes in the font files
    std::uint32_t version_ = 1;
};
