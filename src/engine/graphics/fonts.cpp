#include "engine/graphics/fonts.h"

#include "base/log.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr int kPageSize = 1024;
const char *const kFontFiles[] = {"/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
                                  "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc"};

// Sizes are counted in eighths of a pixel: what is drawn need not be scaled.
constexpr int kParts = 8, kSmallest = 4 * kParts, kLargest = 400 * kParts;
constexpr int kMeasured = 1000 * kParts; // the fonts' own units
// From the top of a line to its letters' foot, in parts of the em: they stand in the middle of it.
constexpr float kFoot = 1.036f;

Fonts *inUse = nullptr;

} // namespace

// One of the font files, at the size asked for last.
class Fonts::Face {
public:
    Face(const char *file, int index) : font_(TTF_OpenFontIndex(file, 20, index)) {
        if (!font_)
            Log::error(std::string("cannot open a font: ") + TTF_GetError());
    }
    ~Face() {
        if (font_)
            TTF_CloseFont(font_);
    }
    Face(const Face &) = delete;
    Face &operator=(const Face &) = delete;

    float advance(char32_t character) {
        int advance = 0;
        if (use(kMeasured, 0))
            TTF_GlyphMetrics32(font_, character, nullptr, nullptr, nullptr, nullptr, &advance);
        return static_cast<float>(advance) * kParts / kMeasured;
    }

    // The character in white, with an empty pixel all around, so that it may also stand between two pixels.
    Picture draw(char32_t character, int size, int outline, Vec2 &offset) {
        int left = 0, right = 0, bottom = 0, top = 0;
        if (!use(size, outline) || TTF_GlyphMetrics32(font_, character, &left, &right, &bottom, &top, nullptr) != 0)
            return {};
        SDL_Surface *drawn = TTF_RenderGlyph32_Blended(font_, character, {255, 255, 255, 255});
        if (!drawn)
            return {};
        const int x0 = std::max(left, 0), y0 = std::max(TTF_FontAscent(font_) - top, 0);
        const int width = std::min(right - left, drawn->w - x0), height = std::min(top - bottom, drawn->h - y0);
        Picture picture(std::max(width, 0) + 2, std::max(height, 0) + 2);
        for (int y = 0; y < height; ++y) {
            const char *row = static_cast<const char *>(drawn->pixels) + (y0 + y) * drawn->pitch;
            std::uint8_t *to = &picture.pixels[static_cast<std::size_t>((y + 1) * picture.width + 1) * 4];
            for (int x = 0; x < width; ++x, to += 4) {
                to[0] = to[1] = to[2] = 255;
                to[3] = static_cast<std::uint8_t>(reinterpret_cast<const std::uint32_t *>(row)[x0 + x] >> 24);
            }
        }
        SDL_FreeSurface(drawn);
        // The measures say where the letter without its outline begins.
        offset = {left - outline - 1, outline - top - 1};
        return picture;
    }

private:
    bool use(int size, int outline) {
        if (font_ && std::exchange(size_, size) != size)
            TTF_SetFontSizeDPI(font_, size, 72 / kParts, 72 / kParts);
        if (font_ && std::exchange(outline_, outline) != outline)
            TTF_SetFontOutline(font_, outline);
        return font_;
    }

    TTF_Font *font_;
    int size_ = 0, outline_ = 0;
};

Fonts::Fonts() : composer_([this](char32_t character, bool bold) { return advance(character, bold); }) {
    if (TTF_Init() != 0)
        Log::error(std::string("no fonts: ") + TTF_GetError());
}

Fonts::~Fonts() {
    for (auto &face : faces_)
        face.reset();
    TTF_Quit();
    if (inUse == this)
        inUse = nullptr;
}

Fonts &Fonts::current() {
    static Fonts own;
    return inUse ? *inUse : own;
}

Fonts *Fonts::setCurrent(Fonts *fonts) {
    return std::exchange(inUse, fonts);
}

void Fonts::setLanguage(std::string_view cultureCode) {
    // The collections hold, in this order, Japanese, Korean, simplified and traditional Chinese shapes.
    const int index = cultureCode == "ja" ? 0 : cultureCode == "zh-CN" ? 2 : 3;
    if (index == faceIndex_)
        return;
    faceIndex_ = index;
    for (auto &face : faces_)
        face.reset();
    advances_.clear();
    beginAnew();
}

void Fonts::beginAnew() {
    glyphs_.clear();
    pages_.clear();
    anew_ = true;
    ++version_;
}

void Fonts::tidy() {
    if (std::exchange(anew_, false))
        pagesNeeded_ = std::max<std::size_t>(pages_.size(), 1);
    if (pages_.size() > pagesNeeded_ * 2 + 1)
        beginAnew();
}

Fonts::Face &Fonts::face(bool bold) {
    if (!faces_[bold])
        faces_[bold] = std::make_unique<Face>(kFontFiles[bold], faceIndex_);
    return *faces_[bold];
}

float Fonts::advance(char32_t character, bool bold) {
    const auto [entry, isNew] = advances_.try_emplace(std::uint64_t{character} << 1 | (bold ? 1 : 0));
    if (isNew)
        entry->second = face(bold).advance(character);
    return entry->second;
}

const Fonts::Glyph &Fonts::glyph(char32_t character, bool bold, int size, int outline) {
    const std::uint64_t key = std::uint64_t{character} << 32 | static_cast<std::uint64_t>(size << 8 | outline << 1 | (bold ? 1 : 0));
    const auto [entry, isNew] = glyphs_.try_emplace(key);
    Glyph &glyph = entry->second;
    if (isNew && character > ' ')
        if (const Picture picture = face(bold).draw(character, size, outline, glyph.offset); picture.width > 2)
            keep(glyph, picture);
    return glyph;
}

void Fonts::keep(Glyph &glyph, const Picture &picture) {
    Page *page = pages_.empty() ? nullptr : &pages_.back();
    if (page && page->x + picture.width > kPageSize) {
        page->x = 0;
        page->y += page->rowHeight;
        page->rowHeight = 0;
    }
    if (!page || page->y + picture.height > kPageSize)
        {
        pages_.push_back({Renderer::current().createTexture(Picture(kPageSize, kPageSize))});
        page = &pages_.back();
    }
    page->texture->update(page->x, page->y, picture.width, picture.height, picture.pixels.data());
    glyph.texture = page->texture.get();
    glyph.size = {picture.width, picture.height};
    glyph.uv = Vec4(page->x, page->y, picture.width, picture.height) / static_cast<float>(kPageSize);
    page->x += picture.width;
    page->rowHeight = std::max(page->rowHeight, picture.height);
}

void Fonts::layOut(std::string_view text, const TextStyle &style, const TextBox &box, TextLayout &layout) {
    composer_.compose(text, style, box, layout);
}

std::span<const PlacedGlyph> Fonts::draw(const TextLayout &layout, const TextStyle &style, float density) {
    const float em = layout.letterSize * TextComposer::kEm;
    const int size = std::clamp(static_cast<int>(std::lround(em * density * kParts)), kSmallest, kLargest);
    drawn_.clear();
    const auto add = [&](Vec2 shift, int outline, const Color *color) {
        for (const TextLayout::Letter &letter : layout.letters) {
            const Glyph &glyph = this->glyph(letter.code, style.bold, size, outline);
            if (!glyph.texture)
                continue;
            const Vec2 pen = glm::round((letter.place + Vec2(0, em * kFoot)) * density + shift);
            drawn_.push_back({glyph.texture, (pen + glyph.offset) / density, glyph.size / density, glyph.uv,
                              color ? color->withAlpha(color->a * letter.color.a) : letter.color});
        }
    };
    const float line = layout.letterSize * density;
    if (style.effect == TextEffect::Outline)
        add(Vec2(0), std::clamp(size / kParts / 14, 1, 127), &style.effectColor);
    if (style.effect == TextEffect::Shadow)
        add(glm::max(glm::round(Vec2(line / 24, line / 18)), 1.0f), 0, &style.effectColor);
    add(Vec2(0), 0, nullptr);
    return drawn_;
}
