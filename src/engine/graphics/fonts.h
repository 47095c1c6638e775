// Fonts: measures texts and draws their letters, each as large as it is on the screen, so that they are
// sharp. The letters come from shared textures where each is drawn only once per size.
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
    Vec2 topLeft{0}, size{0}; // units, y down from the text's own top left
    Vec4 uv{0};
    Color color;
};

class Fonts : public Replaceable<Fonts> {
public:
    Fonts();
    ~Fonts();

    // One of the system's font files that is not there, or nothing.
    static std::string missingFile();

    // The faces of the collection follow the language: "zh-TW", "zh-CN", "ja", anything else.
    void setLanguage(std::string_view cultureCode);
    // Goes up when earlier layouts are no longer right and the textures of earlier glyphs are gone.
    std::uint32_t version() const { return version_; }

    void layOut(std::string_view text, const TextStyle &style, const TextBox &box, TextLayout &layout);
    // What shows a layout where one unit covers `density` pixels; good until the next call.
    std::span<const PlacedGlyph> draw(const TextLayout &layout, const TextStyle &style, float density);
    // To be called where no glyph is in use: when texts that are long gone fill most of the textures, it begins anew.
    void tidy();
    std::size_t pageCount() const { return pages_.size(); }

private:
    struct Library;
    class Face;
    struct Glyph {
        Texture *texture = nullptr;
        Vec2 offset{0}, size{0}; // pixels, from the pen on the base line
        Vec4 uv{0};
    };
    struct Page {
        TextureRef texture;
        int x = 0, y = 0, rowHeight = 0;
    };

    Face &face(std::size_t file);
    float advance(char32_t character, std::size_t file);
    const Glyph &glyph(char32_t character, std::size_t file, int size, int step, int outline);
    void keep(Glyph &glyph, const Picture &picture);
    void beginAnew();

    std::unique_ptr<Library> library_;
    std::unique_ptr<Face> faces_[3]; // regular, bold, title
    std::unordered_map<std::uint64_t, float> advances_;
    std::unordered_map<std::uint64_t, Glyph> glyphs_;
    std::vector<Page> pages_;
    std::size_t pagesNeeded_ = 1; // by what was shown after the last new beginning
    bool anew_ = false;
    TextComposer composer_;
    std::vector<PlacedGlyph> drawn_;
    int faceIndex_ = 3;
    std::uint32_t version_ = 1;
};
