#include "engine/graphics/fonts.h"

#include "base/files.h"
#include "base/log.h"

#include <ft2build.h>
#include FT_ADVANCES_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

namespace {

constexpr int kPageSize = 1024;
const char *const kFontFiles[] = {"/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
                                  "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc",
                                  "/usr/share/fonts/opentype/noto/NotoSerifCJK-Bold.ttc"};

// Font sizes are counted in eighths of a pixel, which is precise enough that glyphs need not be scaled.
constexpr int kSizesPerPixel = 8, kMinSize = 4 * kSizesPerPixel, kMaxSize = 400 * kSizesPerPixel;
// Letters are placed on quarters of a pixel, because whole pixels would make their spacing uneven. Chinese characters are
// placed on whole pixels: they are so wide that nobody notices the difference.
constexpr int kSubpixels = 4;
constexpr char32_t kFirstWideCharacter = 0x2E80;
// From the top of a line to the baseline, as a fraction of the em size. This centres the letters in the line.
constexpr float kBaseline = 1.036f;

constexpr FT_Pos kPixel = 64; // FreeType counts in 64ths of a pixel

// Returns the index in kFontFiles.
std::size_t fileOf(const TextStyle &style) {
    return style.font == Typeface::Title ? 2 : style.bold ? 1 : 0;
}

} // namespace

struct Fonts::Library {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    Library() {
        if (FT_Init_FreeType(&library) != 0 || FT_Stroker_New(library, &stroker) != 0)
            Log::error("cannot start the font library");
    }
    ~Library() {
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);
    }
    Library(const Library &) = delete;
    Library &operator=(const Library &) = delete;
};

// An open font file.
class Fonts::Face {
public:
    Face(const Library &library, const char *file, int index) : stroker_(library.stroker) {
        if (FT_New_Face(library.library, file, index, &face_) != 0)
            Log::error(std::string("cannot open the font ") + file);
    }
    ~Face() {
        if (face_)
            FT_Done_Face(face_);
    }
    Face(const Face &) = delete;
    Face &operator=(const Face &) = delete;

    float advance(char32_t character) const {
        FT_Fixed advance = 0;
        if (!face_ || FT_Get_Advance(face_, FT_Get_Char_Index(face_, character), FT_LOAD_NO_SCALE, &advance) != 0)
            return 0;
        return static_cast<float>(advance) / static_cast<float>(face_->units_per_EM);
    }

    // Renders a character in white, with an empty border of one pixel, so that it can also be drawn between two pixels.
    // `subpixel` moves it to the right by that many quarters of a pixel, and `outline` makes it thicker by that many pixels
    // on each side. Sets `offset` to the distance from the pen to the top left of the picture.
    Picture render(char32_t character, int size, int subpixel, int outline, Vec2 &offset) const {
        FT_Glyph glyph = nullptr;
        if (!face_ || FT_Set_Char_Size(face_, 0, size * kPixel / kSizesPerPixel, 0, 0) != 0 ||
            FT_Load_Char(face_, character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0 || FT_Get_Glyph(face_->glyph, &glyph) != 0)
            return {};
        if (outline > 0) {
            FT_Stroker_Set(stroker_, outline * kPixel, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
            FT_Glyph_StrokeBorder(&glyph, stroker_, /* inside */ false, /* destroy */ true);
        }
        FT_Vector shift{subpixel * kPixel / kSubpixels, 0};
        Picture picture;
        if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &shift, /* destroy */ true) == 0) {
            const auto rendered = reinterpret_cast<FT_BitmapGlyph>(glyph);
            offset = {rendered->left - 1, -rendered->top - 1};
            picture = toWhitePicture(rendered->bitmap);
        }
        FT_Done_Glyph(glyph);
        return picture;
    }

private:
    // Converts a rendered character, which has only its opacity for each pixel, to a white picture with an empty border of one
    // pixel.
    static Picture toWhitePicture(const FT_Bitmap &opacity) {
        const int width = static_cast<int>(opacity.width), height = static_cast<int>(opacity.rows);
        if (width == 0 || height == 0)
            return {};
        Picture picture(width + 2, height + 2);
        for (int y = 0; y < height; ++y) {
            std::uint8_t *pixel = &picture.pixels[static_cast<std::size_t>((y + 1) * picture.width + 1) * 4];
            for (int x = 0; x < width; ++x, pixel += 4) {
                pixel[0] = pixel[1] = pixel[2] = 255;
                pixel[3] = opacity.buffer[y * opacity.pitch + x];
            }
        }
        return picture;
    }

    FT_Face face_ = nullptr;
    FT_Stroker stroker_;
};

Fonts::Fonts()
    : library_(std::make_unique<Library>()),
      composer_([this](char32_t character, const TextStyle &style) { return advance(character, fileOf(style)); }) {}

Fonts::~Fonts() {
    resetIfCurrent(this);
}

std::string Fonts::missingFile() {
    const auto missing = std::ranges::find_if_not(kFontFiles, [](const char *file) { return Files::current().exists(file); });
    return missing == std::end(kFontFiles) ? "" : *missing;
}

void Fonts::setLanguage(std::string_view cultureCode) {
    // Each font file contains the Japanese, Korean, simplified Chinese and traditional Chinese shapes, in this order. Besides
    // the languages below, the game only has traditional Chinese and English.
    const int index = cultureCode == "ja" ? 0 : cultureCode == "zh-CN" ? 2 : 3;
    if (index == faceIndex_)
        return;
    faceIndex_ = index;
    for (auto &face : faces_)
        face.reset();
    advances_.clear();
    removeAllGlyphs();
}

void Fonts::removeAllGlyphs() {
    glyphs_.clear();
    pages_.clear();
    hasRemovedGlyphs_ = true;
    ++version_;
}

// Removes all rendered letters when they fill more than twice as many textures (pages) as the visible texts need.
void Fonts::discardUnusedGlyphs() {
    // Since the removal, all visible texts have been rendered again. So the present pages contain only what is needed.
    if (hasRemovedGlyphs_)
        pagesNeeded_ = std::max<std::size_t>(pages_.size(), 1);
    hasRemovedGlyphs_ = false;
    if (pages_.size() > pagesNeeded_ * 2 + 1)
        removeAllGlyphs();
}

Fonts::Face &Fonts::face(std::size_t file) {
    if (!faces_[file])
        faces_[file] = std::make_unique<Face>(*library_, kFontFiles[file], faceIndex_);
    return *faces_[file];
}

float Fonts::advance(char32_t character, std::size_t file) {
    const auto [entry, isNew] = advances_.try_emplace(std::uint64_t{character} << 2 | file);
    if (isNew)
        entry->second = face(file).advance(character);
    return entry->second;
}

// Returns the picture of a character, which is rendered at its first use. `size` is in eighths of a pixel, and `subpixel` is
// how far the letter is moved to the right, in quarters of a pixel.
const Fonts::Glyph &Fonts::glyph(char32_t character, std::size_t file, int size, int subpixel, int outline) {
    const std::uint64_t key = std::uint64_t{character} << 32 | static_cast<std::uint64_t>(size << 12 | outline << 4 | subpixel << 2) | file;
    const auto [entry, isNew] = glyphs_.try_emplace(key);
    Glyph &glyph = entry->second;
    if (isNew && character > ' ')
        if (const Picture picture = face(file).render(character, size, subpixel, outline, glyph.offset); picture.width > 0)
            store(glyph, picture);
    return glyph;
}

// Copies the picture of a new glyph to the last page, or to a new one if that is full. A page is a texture that contains many
// glyphs in rows.
void Fonts::store(Glyph &glyph, const Picture &picture) {
    Page *page = pages_.empty() ? nullptr : &pages_.back();
    if (page && page->x + picture.width > kPageSize) {
        page->x = 0;
        page->y += page->rowHeight;
        page->rowHeight = 0;
    }
    if (!page || page->y + picture.height > kPageSize) {
        Picture emptyPage;
        emptyPage.width = emptyPage.height = kPageSize;
        pages_.push_back({Renderer::current().createTexture(std::move(emptyPage), {.alphaOnly = true})});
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

// Returns the pictures of all letters of a text and their places in canvas units, each of which covers `density` pixels.
// Letters are rendered for the exact size and, unless they are wide, for quarters of a pixel, so that they are sharp and evenly
// spaced.
std::span<const PlacedGlyph> Fonts::renderGlyphs(const TextLayout &layout, const TextStyle &style, float density) {
    const float em = layout.letterSize * TextComposer::kEm; // the nominal size of the font; letterSize is the height of a line
    // The size is counted in eighths of a pixel (kSizesPerPixel).
    const int size = std::clamp(static_cast<int>(std::lround(em * density * kSizesPerPixel)), kMinSize, kMaxSize);
    placedGlyphs_.clear();
    // Adds all letters, moved by some pixels. If there is an effect colour, it replaces the letters' own colours, but not
    // their opacity.
    const auto addLetters = [&](Vec2 shift, int outline, const Color *effectColor) {
        for (const TextLayout::Letter &letter : layout.letters) {
            const Vec2 pen = (letter.position + Vec2(0, em * kBaseline)) * density + shift;
            const int subpixels = letter.code < kFirstWideCharacter ? kSubpixels : 1;
            const int x = static_cast<int>(std::lround(pen.x * static_cast<float>(subpixels))), subpixel = x & (subpixels - 1);
            const Glyph &glyph = this->glyph(letter.code, fileOf(style), size, subpixel, outline);
            if (!glyph.texture)
                continue;
            const Vec2 topLeft = Vec2((x - subpixel) / subpixels, std::round(pen.y)) + glyph.offset;
            const Color color = effectColor ? effectColor->withAlpha(effectColor->a * letter.color.a) : letter.color;
            placedGlyphs_.push_back({glyph.texture, topLeft / density, glyph.size / density, glyph.uv, color});
        }
    };
    const float lineHeight = layout.letterSize * density;
    const int outlineWidth = std::clamp(size / kSizesPerPixel / 14, 1, 127); // pixels
    if (style.effect == TextEffect::Outline)
        addLetters(Vec2(0), outlineWidth, &style.effectColor);
    if (style.effect == TextEffect::Shadow)
        addLetters(glm::max(glm::round(Vec2(lineHeight / 24, lineHeight / 18)), 1.0f), 0, &style.effectColor);
    addLetters(Vec2(0), 0, nullptr);
    return placedGlyphs_;
}
