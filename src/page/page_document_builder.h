// PageDocumentBuilder: the callbacks through which the layout library litehtml measures texts and draws a page. Instead of
// drawing, they add the texts and boxes to a PageDocument.
#pragma once

#include "engine/graphics/fonts.h"
#include "page/page_container.h"
#include "page/page_document.h"

#include <memory>
#include <unordered_set>

class PageDocumentBuilder : public PageContainer {
public:
    // Thrown out of a callback to stop the library when a page needs too much time or memory, because there is no other way
    // to stop it.
    struct LimitExceeded {};

    PageDocumentBuilder(PageDocument &page, const PageSource &source, const PageDeadline &deadline);
    int width() const { return width_; } // pixels of the page

    litehtml::uint_ptr create_font(const char *face, int size, int weight, litehtml::font_style italic, unsigned decoration, litehtml::font_metrics *metrics) override;
    void delete_font(litehtml::uint_ptr) override {}
    int text_width(const char *text, litehtml::uint_ptr font) override;
    void draw_text(litehtml::uint_ptr, const char *text, litehtml::uint_ptr font, litehtml::web_color color, const litehtml::position &area) override;
    int pt_to_px(int points) const override { return points * 4 / 3; }
    int get_default_font_size() const override { return kDefaultFontSize; }
    const char *get_default_font_name() const override { return "sans-serif"; }
    void draw_list_marker(litehtml::uint_ptr, const litehtml::list_marker &marker) override;
    void load_image(const char *source, const char *base, bool) override { findPicture(source, base); }
    void get_image_size(const char *source, const char *base, litehtml::size &size) override;
    void draw_background(litehtml::uint_ptr, const litehtml::background_paint &paint) override;
    void draw_borders(litehtml::uint_ptr, const litehtml::borders &borders, const litehtml::position &area, bool) override;

    void set_caption(const char *) override {}
    void set_base_url(const char *base) override { baseAddress_ = PageDocument::resolve(base, baseAddress_); }
    void link(const std::shared_ptr<litehtml::document> &, const litehtml::element::ptr &) override {}
    void on_anchor_click(const char *, const litehtml::element::ptr &) override {}
    void set_cursor(const char *) override {}
    void transform_text(std::string &text, litehtml::text_transform transform) override;
    void import_css(std::string &text, const std::string &address, std::string &base) override;
    void del_clip() override {}
    void get_client_rect(litehtml::position &client) const override;
    using TextCallback = std::function<void(const char *)>;
    void split_text(const char *text, const TextCallback &onWord, const TextCallback &onSpace) override;
    litehtml::element::ptr create_element(const char *name, const litehtml::string_map &, const litehtml::document::ptr &page) override;
    void get_media_features(litehtml::media_features &media) const override;
    void get_language(std::string &language, std::string &culture) const override;

    // To be called after the page has been drawn.
    void collectLinks(litehtml::element &root);

private:
    static constexpr int kDefaultFontSize = 16;
    struct Font {
        int size = kDefaultFontSize;
        bool bold = false;
        Typeface typeface = Typeface::Text;
        unsigned decoration = 0;
    };
    void checkDeadline() const;
    const Font &fontOf(litehtml::uint_ptr font) const { return *fonts_[font - 1]; }
    std::string resolve(const char *address, const char *base) const;
    std::string findPicture(const char *source, const char *base);
    void countNewLetters(const Font &font);
    void addBox(const litehtml::position &area, litehtml::web_color color);
    void addBox(const litehtml::position &area, Color color, std::string picture = {});
    static void addAreas(litehtml::element &element, std::vector<PageDocument::Area> &areas);

    PageDocument &page_;
    const PageSource &source_;
    const PageDeadline &deadline_;
    std::string baseAddress_; // for relative links
    int width_;
    int styleRules_ = 0;   // in all imported style sheets; those beyond the limit are ignored
    Fonts measuringFonts_; // not Fonts::current(), which other threads use
    std::vector<std::unique_ptr<Font>> fonts_;
    std::unordered_set<std::uint64_t> countedLetters_; // character, size, boldness and typeface
    int letterPixels_ = 0;                             // of these letters together
    TextLayout layout_;
};
