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

// Sizes are counted in eighths of a pixel: what is drawn need not be scaled.
constexpr int kParts = 8, kSmallest = 4 * kParts, kLargest = 400 * kParts;
// Letters stand on quarters of a pixel, or their spacing would be uneven. Chinese characters are wide enough to do
// without.
constexpr int kSteps = 4;
constexpr char32_t kFirstWide = 0x2E80;
// From the top of a line to its letters' foot, in parts of the em: they stand in the middle of it.
constexpr float kFoot = 1.036f;

constexpr FT_Pos kPixel = 64; // as the library counts

std::size_t fileOf(const TextStyle &style) {
    return style.font == Typeface::Title ? 2 : style.bold ? 1 : 0;
}

} // namespace

struct Fonts::Library {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    Library() {
        if (FT_Init_FreeType(&library) != 0 || FT_Stroker_New(library, &stroker) != 0)
            Log::error("no fonts");
    }
    ~Library() {
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);
    }
    Library(const Library &) = delete;
    Library &operator=(const Library &) = delete;
};

// One of the font files.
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

    // The character in white, with an empty pixel all around, so that it may also stand between two pixels.
    Picture draw(char32_t character, int size, int step, int outline, Vec2 &offset) const {
        FT_Glyph glyph = nullptr;
        if (!face_ || FT_Set_Char_Size(face_, 0, size * kPixel / kParts, 0, 0) != 0 ||
            FT_Load_Char(face_, character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0 || FT_Get_Glyph(face_->glyph, &glyph) != 0)
            return {};
        if (outline > 0) {
            FT_Stroker_Set(stroker_, outline * kPixel, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
            FT_Glyph_StrokeBorder(&glyph, stroker_, false, true);
        }
        FT_Vector place{step * kPixel / kSteps, 0};
        Picture picture;
        if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &place, true) == 0) {
            const auto drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
            offset = {drawn->left - 1, -drawn->top - 1};
            picture = whitePicture(drawn->bitmap);
        }
        FT_Done_Glyph(glyph);
        return picture;
    }

private:
    static Picture whitePicture(const FT_Bitmap &drawn) {
        const int width = static_cast<int>(drawn.width), height = static_cast<int>(drawn.rows);
        if (width == 0 || height == 0)
            return {};
        Picture picture(width + 2, height + 2);
        for (int y = 0; y < height; ++y) {
            std::uint8_t *to = &picture.pixels[static_cast<std::size_t>((y + 1) * picture.width + 1) * 4];
            for (int x = 0; x < width; ++x, to += 4) {
                to[0] = to[1] = to[2] = 255;
                to[3] = drawn.buffer[y * drawn.pitch + x];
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
    retire(this);
}

std::string Fonts::missingFile() {
    const auto missing = std::ranges::find_if_not(kFontFiles, [](const char *file) { return Files::current().exists(file); });
    return missing == std::end(kFontFiles) ? "" : *missing;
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

const Fonts::Glyph &Fonts::glyph(char32_t character, std::size_t file, int size, int step, int outline) {
    const std::uint64_t key = std::uint64_t{character} << 32 | static_cast<std::uint64_t>(size << 12 | outline << 4 | step << 2) | file;
    const auto [entry, isNew] = glyphs_.try_emplace(key);
    Glyph &glyph = entry->second;
    if (isNew && character > ' ')
        if (const Picture picture = face(file).draw(character, size, step, outline, glyph.offset); picture.width > 0)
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
    if (!page || page->y + picture.height > kPageSize) {
        pages_.push_back({Renderer::current().createTexture(Picture(kPageSize, kPageSize), {.white = true})});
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
            const Vec2 pen = (letter.place + Vec2(0, em * kFoot)) * density + shift;
            const int steps = letter.code < kFirstWide ? kSteps : 1, x = static_cast<int>(std::lround(pen.x * static_cast<float>(steps)));
            const int step = x & (steps - 1);
            const Glyph &glyph = this->glyph(letter.code, fileOf(style), size, step, outline);
            if (!glyph.texture)
                continue;
            const Vec2 corner = Vec2((x - step) / steps, std::round(pen.y)) + glyph.offset;
            drawn_.push_back({glyph.texture, corner / density, glyph.size / density, glyph.uv,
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
