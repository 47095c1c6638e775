#include "page/page_painter.h"

#include "base/utf8.h"
#include "engine/graphics/line_breaks.h"

#include <litehtml/el_td.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace {

constexpr float kLine = 1 / TextComposer::kEm; // a line's height for a letter's
constexpr float kScale = PageDocument::kScale;

Color colorOf(litehtml::web_color color) {
    const auto part = [](litehtml::byte value) { return static_cast<float>(value) / 255; };
    return {part(color.red), part(color.green), part(color.blue), part(color.alpha)};
}

TextStyle styleOf(int size, bool bold) {
    TextStyle style;
    style.size = static_cast<float>(size) * kScale * kLine;
    style.bold = bold;
    style.markup = false;
    return style;
}

// A table's cell, which spans no more than any real table has: the library makes a column for each.
class Cell : public litehtml::el_td {
public:
    using el_td::el_td;
    void set_attr(const char *name, const char *value) override {
        constexpr int kWidest = 100;
        const bool spans = std::string_view(name).ends_with("span") && value;
        el_td::set_attr(name, spans ? std::to_string(std::clamp(std::atoi(value), 1, kWidest)).c_str() : value);
    }
};

} // namespace

PagePainter::PagePainter(PageDocument &page, const PageSource &source, const PagePatience &patience)
    : page_(page), source_(source), patience_(patience), address_(source.address), width_(static_cast<int>(source.width / kScale)) {
    letters_.setLanguage(source.language);
}

void PagePainter::keepPatience() const {
    if (patience_.isOver())
        throw TooIntricate();
}

litehtml::element::ptr PagePainter::create_element(const char *name, const litehtml::string_map &, const litehtml::document::ptr &page) {
    const std::string_view element = name;
    return element == "td" || element == "th" ? std::make_shared<Cell>(page) : nullptr;
}

// Lines end where the game's own do. The library's would end beside Han characters only, and there even before a comma.
void PagePainter::split_text(const char *text, const Piece &onWord, const Piece &onBlank) {
    constexpr std::u32string_view kBlanks = U" \t\n\r\f";
    std::string word;
    const auto finish = [&] {
        if (!word.empty())
            onWord(std::exchange(word, {}).c_str());
    };
    char32_t before = 0;
    for (std::string_view left = text; !left.empty();) {
        const char32_t next = nextCharacter(left);
        const bool isBlank = kBlanks.find(next) != kBlanks.npos;
        if (isBlank || mayBreakBetween(before, next))
            finish();
        if (isBlank)
            onBlank(std::string(1, static_cast<char>(next)).c_str());
        else
            appendCharacter(word, next);
        before = next;
    }
    finish();
}

litehtml::uint_ptr PagePainter::create_font(const char *, int size, int weight, litehtml::font_style, unsigned decoration, litehtml::font_metrics *metrics) {
    constexpr int kBold = 600, kSmallest = 8, kLargest = 120;
    size = std::clamp(size, kSmallest, kLargest);
    fonts_.push_back(std::make_unique<Font>(Font{size, weight >= kBold, decoration}));
    if (metrics) {
        metrics->height = static_cast<int>(std::ceil(static_cast<float>(size) * kLine));
        metrics->descent = size / 4;
        metrics->ascent = metrics->height - metrics->descent;
        metrics->x_height = size / 2;
    }
    return fonts_.size();
}

int PagePainter::text_width(const char *text, litehtml::uint_ptr font) {
    const Font &wanted = fontOf(font);
    const auto width = [&](const std::string &words) {
        letters_.layOut(words, styleOf(wanted.size, wanted.bold), {}, layout_);
        countLetters(wanted);
        return layout_.size.x;
    };
    keepPatience();
    const std::string words = text;
    // A line's last blanks count for nothing, but between two words they do.
    const float own = words.ends_with(' ') ? width(words + ".") - width(".") : width(words);
    return static_cast<int>(std::ceil(own / kScale));
}

// The game keeps each letter that it has drawn, in each of its sizes: a page may not fill the memory with them.
void PagePainter::countLetters(const Font &font) {
    constexpr int kMostPixels = 8 << 20; // of the canvas
    const int size = font.size * static_cast<int>(kScale);
    for (const TextLayout::Letter &letter : layout_.letters)
        if (drawn_.insert(std::uint64_t{letter.code} << 32 | static_cast<std::uint64_t>(size << 1 | (font.bold ? 1 : 0))).second)
            drawnPixels_ += size * size;
    if (drawnPixels_ > kMostPixels)
        throw TooIntricate();
}

// A word may be as long as the page. What runs on beyond its side need not be drawn, and what stands in one place goes over
// in pieces: each of them is drawn without a pause.
void PagePainter::draw_text(litehtml::uint_ptr, const char *text, litehtml::uint_ptr font, litehtml::web_color color, const litehtml::position &place) {
    constexpr std::size_t kLongest = 500; // letters
    const Font &used = fontOf(font);
    const TextStyle style = styleOf(used.size, used.bold);
    letters_.layOut(text, style, {}, layout_);
    for (std::size_t i = 0; i < layout_.letters.size(); ++i) {
        const TextLayout::Letter &letter = layout_.letters[i];
        const float left = static_cast<float>(place.x) * kScale + letter.place.x;
        if (left > static_cast<float>(width_) * kScale)
            break;
        if (i % kLongest == 0) {
            PageDocument::Text piece;
            piece.place = {left, static_cast<float>(place.y) * kScale};
            piece.size = {static_cast<float>(place.x + place.width) * kScale - left, static_cast<float>(place.height) * kScale};
            piece.letterSize = style.size;
            piece.bold = used.bold;
            piece.color = colorOf(color);
            page_.items.push_back({PageDocument::Item::Written, page_.texts.size()});
            page_.texts.push_back(std::move(piece));
        }
        appendCharacter(page_.texts.back().words, letter.code);
    }
    const int thickness = std::max(used.size / 14, 1);
    const auto rule = [&](int y) { fill({place.x, place.y + y, place.width, thickness}, color); };
    if (used.decoration & litehtml::font_decoration_underline)
        rule(place.height - thickness);
    if (used.decoration & litehtml::font_decoration_linethrough)
        rule(place.height / 2);
    if (used.decoration & litehtml::font_decoration_overline)
        rule(0);
}

void PagePainter::draw_list_marker(litehtml::uint_ptr, const litehtml::list_marker &marker) {
    const litehtml::position &place = marker.pos;
    if (marker.marker_type == litehtml::list_style_type_square)
        return fill(place, marker.color);
    const litehtml::uint_ptr font = marker.font ? marker.font : create_font("", kLetters, 400, {}, 0, nullptr);
    const int height = static_cast<int>(static_cast<float>(fontOf(font).size) * kLine);
    const auto write = [&](const std::string &text, float side, int y) { // side: 0.5 in the place's middle, 1 at its right end
        const int width = text_width(text.c_str(), font), room = place.width - width;
        draw_text(0, text.c_str(), font, marker.color, {place.x + static_cast<int>(static_cast<float>(room) * side), y, width, height});
    };
    if (marker.marker_type < litehtml::list_style_type_armenian)
        write("\u2022", 0.5f, place.y + (place.height - height) / 2);
    else
        write(std::to_string(marker.index) + ".", 1, place.y);
}

std::string PagePainter::wanted(const char *source, const char *base) const {
    return PageDocument::resolve(source ? source : "", base && *base ? PageDocument::resolve(base, address_) : address_);
}

std::string PagePainter::picture(const char *source, const char *base) {
    std::string address = wanted(source, base);
    const auto found = source_.pictures.find(address);
    if (found == source_.pictures.end() && !address.empty())
        page_.wantedPictures.insert(address);
    return found != source_.pictures.end() && found->second.width > 0 ? address : std::string();
}

void PagePainter::get_image_size(const char *source, const char *base, litehtml::size &size) {
    if (const std::string address = picture(source, base); !address.empty()) {
        const PictureExtent &shown = source_.pictures.at(address);
        size.width = shown.width;
        size.height = shown.height;
    }
}

void PagePainter::fill(const litehtml::position &place, litehtml::web_color color) {
    fill(place, colorOf(color));
}

void PagePainter::fill(const litehtml::position &place, Color color, std::string picture) {
    if (color.a <= 0 || place.width <= 0 || place.height <= 0)
        return;
    PageDocument::Box box;
    box.place = Vec2(place.x, place.y) * kScale;
    box.size = Vec2(place.width, place.height) * kScale;
    box.color = color;
    box.picture = std::move(picture);
    page_.items.push_back({PageDocument::Item::Filled, page_.boxes.size()});
    page_.boxes.push_back(std::move(box));
}

void PagePainter::draw_background(litehtml::uint_ptr, const litehtml::background_paint &paint) {
    if (paint.is_root && paint.color.alpha > 0)
        page_.background = colorOf(paint.color);
    fill(paint.clip_box, paint.color);
    if (!paint.image.empty())
        if (std::string shown = picture(paint.image.c_str(), paint.baseurl.c_str()); !shown.empty()) {
            const litehtml::size size = paint.image_size;
            fill({paint.position_x, paint.position_y, std::min(size.width, paint.clip_box.width), std::min(size.height, paint.clip_box.height)},
                 Color(), std::move(shown));
        }
}

void PagePainter::draw_borders(litehtml::uint_ptr, const litehtml::borders &borders, const litehtml::position &place, bool) {
    const auto side = [this](const litehtml::border &border, litehtml::position where) {
        if (border.style != litehtml::border_style_none && border.style != litehtml::border_style_hidden)
            fill(where, border.color);
    };
    const auto &[left, top, right, bottom, radius] = borders;
    side(top, {place.x, place.y, place.width, top.width});
    side(bottom, {place.x, place.bottom() - bottom.width, place.width, bottom.width});
    side(left, {place.x, place.y, left.width, place.height});
    side(right, {place.right() - right.width, place.y, right.width, place.height});
}

void PagePainter::transform_text(std::string &text, litehtml::text_transform transform) {
    bool first = transform == litehtml::text_transform_capitalize;
    for (char &character : text)
        if (const auto letter = static_cast<unsigned char>(character); letter < 0x80) {
            if (transform == litehtml::text_transform_lowercase)
                character = static_cast<char>(std::tolower(letter));
            else if (transform == litehtml::text_transform_uppercase || first)
                character = static_cast<char>(std::toupper(letter));
            first = false;
        }
}

void PagePainter::import_css(std::string &text, const std::string &address, std::string &base) {
    const std::string sheet = wanted(address.c_str(), base.c_str());
    const auto found = source_.styles.find(sheet);
    if (found != source_.styles.end() && (rules_ += PageDocument::rulesIn(found->second)) <= PageDocument::kMostRules)
        text = found->second;
    else if (found == source_.styles.end() && !sheet.empty())
        page_.wantedStyles.insert(sheet);
    base = sheet;
}

void PagePainter::get_client_rect(litehtml::position &client) const {
    client = {0, 0, width_, width_ * 9 / 16};
}

void PagePainter::get_media_features(litehtml::media_features &media) const {
    litehtml::position client;
    get_client_rect(client);
    media.type = litehtml::media_type_screen;
    media.width = media.device_width = client.width;
    media.height = media.device_height = client.height;
    media.color = 8;
    media.monochrome = 0;
    media.color_index = 256;
    media.resolution = 96;
}

void PagePainter::get_language(std::string &language, std::string &culture) const {
    culture = source_.language;
    language = culture.substr(0, 2);
}

void PagePainter::areasOf(litehtml::element &element, std::vector<PageDocument::Area> &areas) {
    if (auto *tag = dynamic_cast<litehtml::html_tag *>(&element); tag && !tag->children().empty()) {
        for (const litehtml::element::ptr &part : tag->children())
            areasOf(*part, areas);
        return;
    }
    const litehtml::position place = element.get_placement();
    if (place.width <= 0 || place.height <= 0 || element.is_white_space())
        return;
    PageDocument::Area area{Vec2(place.x, place.y) * kScale, Vec2(place.width, place.height) * kScale};
    if (!areas.empty() && areas.back().place.y == area.place.y && area.place.x >= areas.back().place.x)
        areas.back().size = glm::max(areas.back().size, area.place + area.size - areas.back().place); // further words of one line
    else
        areas.push_back(area);
}

void PagePainter::collectLinks(litehtml::element &root) {
    for (const litehtml::element::ptr &anchor : root.select_all("a")) {
        PageDocument::Link link{PageDocument::resolve(anchor->get_attr("href", ""), address_), {}};
        areasOf(*anchor, link.areas);
        if (!link.address.empty() && !link.areas.empty())
            page_.links.push_back(std::move(link));
    }
}
