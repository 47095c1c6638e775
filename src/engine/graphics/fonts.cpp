#include "engine/graphics/fonts.h"

#include "base/log.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

constexpr int kPageSize = 1024;
const char *const kFontFiles[] = {"/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
                                  "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc"};

Fonts *inUse = nullptr;

// No line may begin with these, and none may end with those.
constexpr std::u32string_view kNotFirst = U",.!?:;)]}%、。，．・：；？！゛゜ヽヾゝゞ々ー’”）〕］｝〉》」』】…‥";
constexpr std::u32string_view kNotLast = U"([{‘“（〔［｛〈《「『【";

bool isWide(char32_t c) {
    return (c >= 0x2E80 && c < 0xA4D0) || (c >= 0xAC00 && c < 0xD7B0) || (c >= 0xF900 && c < 0xFB00) || (c >= 0xFE30 && c < 0xFE50) ||
           (c >= 0xFF00 && c < 0xFFF0) || c >= 0x20000;
}

} // namespace

char32_t nextCharacter(std::string_view text, std::size_t &at) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned first = byte(at++);
    if (first < 0x80)
        return first;
    const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
    char32_t character = more == 3 ? first & 7 : more == 2 ? first & 15 : first & 31;
    if (!more || at + static_cast<std::size_t>(more) > text.size())
        return 0xFFFD;
    for (int i = 0; i < more; ++i) {
        const unsigned next = byte(at + static_cast<std::size_t>(i));
        if ((next & 0xC0) != 0x80)
            return 0xFFFD;
        character = (character << 6) | (next & 63);
    }
    at += static_cast<std::size_t>(more);
    return character;
}

struct Fonts::Face {
    TTF_Font *font;
    int pixels = 0, outline = 0;
    explicit Face(TTF_Font *f) : font(f) {}
    ~Face() {
        if (font)
            TTF_CloseFont(font);
    }
};

Fonts::Fonts() {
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
    glyphs_.clear();
    pages_.clear();
    ++version_;
}

Fonts::Face &Fonts::face(bool bold, int pixels) {
    auto &face = faces_[bold];
    if (!face) {
        face = std::make_unique<Face>(TTF_OpenFontIndex(kFontFiles[bold], pixels, faceIndex_));
        if (!face->font)
            Log::error(std::string("cannot open a font: ") + TTF_GetError());
        face->pixels = pixels;
    }
    if (face->font && face->pixels != pixels)
        TTF_SetFontSize(face->font, face->pixels = pixels);
    return *face;
}

const Fonts::Glyph &Fonts::glyph(char32_t character, bool bold, int pixels, int outline) {
    const std::uint64_t key = (static_cast<std::uint64_t>(character) << 32) | (static_cast<std::uint64_t>(pixels) << 8) |
                              (static_cast<std::uint64_t>(outline) << 1) | (bold ? 1u : 0u);
    const auto [entry, isNew] = glyphs_.try_emplace(key);
    Glyph &glyph = entry->second;
    if (!isNew)
        return glyph;
    const Face &from = face(bold, pixels);
    if (!from.font)
        return glyph;
    int left = 0, top = 0, advance = 0;
    TTF_SetFontOutline(from.font, outline);
    TTF_GlyphMetrics32(from.font, character, &left, nullptr, nullptr, &top, &advance);
    glyph.advance = static_cast<float>(advance);
    SDL_Surface *drawn = character > ' ' ? TTF_RenderGlyph32_Blended(from.font, character, {255, 255, 255, 255}) : nullptr;
    if (drawn) {
        Picture picture(drawn->w, drawn->h);
        for (int y = 0; y < drawn->h; ++y)
            for (int x = 0; x < drawn->w; ++x) {
                const auto pixel = reinterpret_cast<const std::uint32_t *>(static_cast<const char *>(drawn->pixels) + y * drawn->pitch)[x];
                std::uint8_t *to = &picture.pixels[static_cast<std::size_t>(y * drawn->w + x) * 4];
                to[0] = to[1] = to[2] = 255;
                to[3] = static_cast<std::uint8_t>(pixel >> 24);
            }
        SDL_FreeSurface(drawn);
        glyph.offset = {std::min(left, 0) - outline, -outline};
        place(glyph, picture);
    }
    TTF_SetFontOutline(from.font, 0);
    return glyph;
}

void Fonts::place(Glyph &glyph, const Picture &picture) {
    const int w = picture.width + 1, h = picture.height + 1;
    Page *page = pages_.empty() ? nullptr : &pages_.back();
    if (page && page->x + w > kPageSize) {
        page->x = 0;
        page->y += page->rowHeight;
        page->rowHeight = 0;
    }
    if (!page || page->y + h > kPageSize) {
        if (w > kPageSize || h > kPageSize)
            return;
        pages_.push_back({Renderer::current().createTexture(Picture(kPageSize, kPageSize))});
        page = &pages_.back();
    }
    page->texture->update(page->x, page->y, picture.width, picture.height, picture.pixels.data());
    const float size = kPageSize;
    glyph.texture = page->texture.get();
    glyph.size = {picture.width, picture.height};
    glyph.uv = {static_cast<float>(page->x) / size, static_cast<float>(page->y) / size, glyph.size.x / size, glyph.size.y / size};
    page->x += w;
    page->rowHeight = std::max(page->rowHeight, h);
}

// Lays out one text at one size: reads the markup, breaks the lines, places the glyphs.
class Fonts::Composer {
public:
    Composer(Fonts &fonts, const TextStyle &style, const TextBox &box, float density, float scale)
        : fonts_(fonts), style_(style), box_(box), scale_(scale),
          pixels_(std::clamp(static_cast<int>(std::lround(style.size * scale * density / 1.2f)), 4, 400)),
          unit_(style.size * scale / 1.2f / static_cast<float>(pixels_)), lineHeight_(style.size * scale) {}

    TextLayout compose(std::string_view text) {
        read(text);
        breakLines();
        return place();
    }

private:
    struct Character {
        char32_t code;
        Color color;
        int link;
        float advance;
    };

    void read(std::string_view text) {
        std::vector<Color> colors{style_.color};
        int link = -1;
        for (std::size_t at = 0; at < text.size();) {
            if (style_.markup && text[at] == '[' && readMark(text, at, colors, link))
                continue;
            const char32_t code = nextCharacter(text, at);
            if (code == '\r')
                continue;
            const float advance = code == '\n' ? 0 : fonts_.glyph(code, style_.bold, pixels_, 0).advance * unit_ + style_.letterGap * scale_;
            characters_.push_back({code, colors.back(), link, advance});
        }
    }

    bool readMark(std::string_view text, std::size_t &at, std::vector<Color> &colors, int &link) {
        const std::size_t end = text.find(']', at);
        if (end == std::string_view::npos)
            return false;
        const std::string_view mark = text.substr(at + 1, end - at - 1);
        if (mark == "-") {
            if (colors.size() > 1)
                colors.pop_back();
        } else if (mark.starts_with("url=")) {
            link = static_cast<int>(addresses_.size());
            addresses_.emplace_back(mark.substr(4));
        } else if (mark == "/url") {
            link = -1;
        } else if (const auto color = Color::fromHex(mark)) {
            colors.push_back(color->withAlpha(color->a * style_.color.a));
        } else {
            return false;
        }
        at = end + 1;
        return true;
    }

    void breakLines() {
        const bool wraps = box_.width > 0 && (box_.overflow == TextOverflow::Wrap || box_.overflow == TextOverflow::Shrink);
        std::size_t begin = 0, lastBreak = 0;
        float width = 0;
        for (std::size_t i = 0; i < characters_.size(); ++i) {
            if (characters_[i].code == '\n') {
                lines_.push_back({begin, i});
                begin = lastBreak = i + 1;
                width = 0;
                continue;
            }
            if (i > begin && mayBreakBefore(i))
                lastBreak = i;
            width += characters_[i].advance;
            if (!wraps || width <= box_.width + 0.01f || i == begin || characters_[i].code == ' ')
                continue;
            const std::size_t end = lastBreak > begin ? lastBreak : i;
            lines_.push_back({begin, end});
            begin = lastBreak = end;
            i = end - 1;
            width = 0;
        }
        lines_.push_back({begin, characters_.size()});
        complete_ = box_.maxLines <= 0 || lines_.size() <= static_cast<std::size_t>(box_.maxLines);
        if (!complete_) {
            lines_.resize(static_cast<std::size_t>(box_.maxLines));
            endWithDots(lines_.size() - 1);
        }
        if (box_.overflow == TextOverflow::Clip && box_.width > 0)
            for (std::size_t i = 0; i < lines_.size(); ++i)
                if (lineWidth(lines_[i]) > box_.width + 0.01f)
                    endWithDots(i);
    }

    void endWithDots(std::size_t index) {
        auto &[begin, end] = lines_[index];
        if (begin == end)
            return;
        Character dots = characters_[begin];
        dots.code = U'…';
        dots.advance = fonts_.glyph(dots.code, style_.bold, pixels_, 0).advance * unit_;
        std::size_t last = begin;
        float width = dots.advance;
        while (last < end && (box_.width <= 0 || width + characters_[last].advance <= box_.width))
            width += characters_[last++].advance;
        dots.color = characters_[last > begin ? last - 1 : begin].color;
        const auto first = characters_.begin();
        characters_.erase(first + static_cast<std::ptrdiff_t>(last), first + static_cast<std::ptrdiff_t>(end));
        characters_.insert(characters_.begin() + static_cast<std::ptrdiff_t>(last), dots);
        const std::size_t gone = end - (last + 1); // wraps around when the line became one longer; so does the sum
        end = last + 1;
        for (std::size_t i = index + 1; i < lines_.size(); ++i) {
            lines_[i].first -= gone;
            lines_[i].second -= gone;
        }
    }

    bool mayBreakBefore(std::size_t i) const {
        const char32_t before = characters_[i - 1].code, code = characters_[i].code;
        if (before == ' ')
            return code != ' ';
        return (isWide(before) || isWide(code)) && kNotFirst.find(code) == kNotFirst.npos && kNotLast.find(before) == kNotLast.npos;
    }

    float lineWidth(std::pair<std::size_t, std::size_t> line) const {
        while (line.second > line.first && characters_[line.second - 1].code == ' ')
            --line.second;
        float width = 0;
        for (std::size_t i = line.first; i < line.second; ++i)
            width += characters_[i].advance;
        return width;
    }

    TextLayout place() {
        TextLayout layout;
        layout.scale = scale_;
        layout.complete = complete_;
        for (const auto &line : lines_)
            layout.size.x = std::max(layout.size.x, lineWidth(line));
        const float gap = style_.lineGap * scale_;
        layout.size.y = static_cast<float>(lines_.size()) * (lineHeight_ + gap) - gap;
        layout.glyphs.reserve(characters_.size() * (style_.effect == TextEffect::None ? 1 : 2));
        if (style_.effect != TextEffect::None)
            placeLines(layout, true);
        layout.carets.clear();
        placeLines(layout, false);
        return layout;
    }

    void placeLines(TextLayout &layout, bool effect) {
        Vec2 pen(0);
        for (const auto &line : lines_) {
            pen.x = (layout.size.x - lineWidth(line)) * box_.alignX;
            for (std::size_t i = line.first; i < line.second; ++i) {
                layout.carets.push_back(pen);
                placeCharacter(layout, characters_[i], pen, effect);
                pen.x += characters_[i].advance;
            }
            if (&line == &lines_.back() || characters_[line.second].code == '\n')
                layout.carets.push_back(pen);
            pen.y += lineHeight_ + style_.lineGap * scale_;
        }
    }

    void placeCharacter(TextLayout &layout, const Character &character, Vec2 pen, bool effect) {
        const int outline = effect && style_.effect == TextEffect::Outline ? std::max(1, pixels_ / 14) : 0;
        const Glyph &glyph = fonts_.glyph(character.code, style_.bold, pixels_, outline);
        if (!effect && character.link >= 0)
            layout.links.push_back({pen, {character.advance, lineHeight_}, addresses_[static_cast<std::size_t>(character.link)]});
        if (!glyph.texture)
            return;
        // The fonts' own lines are taller than their em: the letters are set in the middle of ours.
        const float raise = (lineHeight_ - 1.448f * static_cast<float>(pixels_) * unit_) / 2;
        Vec2 at = pen + glyph.offset * unit_ + Vec2(0, raise);
        if (effect && style_.effect == TextEffect::Shadow)
            at += Vec2(lineHeight_ / 24, lineHeight_ / 18);
        const Color color = effect ? style_.effectColor.withAlpha(style_.effectColor.a * character.color.a) : character.color;
        layout.glyphs.push_back({glyph.texture, at, glyph.size * unit_, glyph.uv, color});
    }

    Fonts &fonts_;
    const TextStyle &style_;
    const TextBox &box_;
    float scale_;
    int pixels_;       // the em that the glyphs are drawn with
    float unit_;       // units for one pixel of a glyph
    float lineHeight_;
    std::vector<Character> characters_;
    std::vector<std::string> addresses_;
    std::vector<std::pair<std::size_t, std::size_t>> lines_;
    bool complete_ = true;
};

TextLayout Fonts::layout(std::string_view text, const TextStyle &style, const TextBox &box, float density) {
    TextLayout layout = Composer(*this, style, box, density, 1).compose(text);
    if (box.overflow != TextOverflow::Shrink)
        return layout;
    const auto tooLarge = [&] {
        return !layout.complete || (box.width > 0 && layout.size.x > box.width + 0.5f) || (box.height > 0 && layout.size.y > box.height + 0.5f);
    };
    for (float scale = 0.92f; tooLarge() && scale > 0.3f; scale *= 0.92f)
        layout = Composer(*this, style, box, density, scale).compose(text);
    return layout;
}

std::string TextLayout::linkAt(Vec2 place) const {
    for (const Link &link : links)
        if (place.x >= link.topLeft.x && place.y >= link.topLeft.y && place.x < link.topLeft.x + link.size.x &&
            place.y < link.topLeft.y + link.size.y)
            return link.address;
    return {};
}
