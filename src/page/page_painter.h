// PagePainter: hears from the layout library what stands where on a page, and notes it in the document.
#pragma once

#include "engine/graphics/fonts.h"
#include "page/page_document.h"
#include "page/page_library.h"

#include <memory>
#include <unordered_set>

class PagePainter : public PageContainer {
public:
    // Leaves the library where it would need too much time or memory: it has no other way out.
    struct TooIntricate {};

    PagePainter(PageDocument &page, const PageSource &source, const PagePatience &patience);
    int width() const { return width_; } // the page's pixels

    litehtml::uint_ptr create_font(const char *face, int size, int weight, litehtml::font_style italic, unsigned decoration, litehtml::font_metrics *metrics) override;
    void delete_font(litehtml::uint_ptr) override {}
    int text_width(const char *text, litehtml::uint_ptr font) override;
    void draw_text(litehtml::uint_ptr, const char *text, litehtml::uint_ptr font, litehtml::web_color color, const litehtml::position &place) override;
    int pt_to_px(int points) const override { return points * 4 / 3; }
    int get_default_font_size() const override { return kLetters; }
    const char *get_default_font_name() const override { return "serif"; }
    void draw_list_marker(litehtml::uint_ptr, const litehtml::list_marker &marker) override;
    void load_image(const char *source, const char *base, bool) override { picture(source, base); }
    void get_image_size(const char *source, const char *base, litehtml::size &size) override;
    void draw_background(litehtml::uint_ptr, const litehtml::background_paint &paint) override;
    void draw_borders(litehtml::uint_ptr, const litehtml::borders &borders, const litehtml::position &place, bool) override;

    void set_caption(const char *) override {}
    void set_base_url(const char *base) override { address_ = PageDocument::resolve(base, address_); }
    void link(const std::shared_ptr<litehtml::document> &, const litehtml::element::ptr &) override {}
    void on_anchor_click(const char *, const litehtml::element::ptr &) override {}
    void set_cursor(const char *) override {}
    void transform_text(std::string &text, litehtml::text_transform transform) override;
    void import_css(std::string &text, const std::string &address, std::string &base) override;
    void del_clip() override {}
    void get_client_rect(litehtml::position &client) const override;
    using Piece = std::function<void(const char *)>;
    void split_text(const char *text, const Piece &onWord, const Piece &onBlank) override;
    litehtml::element::ptr create_element(const char *name, const litehtml::string_map &, const litehtml::document::ptr &page) override;
    void get_media_features(litehtml::media_features &media) const override;
    void get_language(std::string &language, std::string &culture) const override;

    void collectLinks(litehtml::element &root);

private:
    static constexpr int kLetters = 16;
    struct Font {
        int size = kLetters;
        bool bold = false;
        unsigned decoration = 0;
    };
    void keepPatience() const;
    const Font &fontOf(litehtml::uint_ptr font) const { return *fonts_[font - 1]; }
    std::string wanted(const char *source, const char *base) const;
    std::string picture(const char *source, const char *base); // its address; empty while there is none
    void countLetters(const Font &font);
    void fill(const litehtml::position &place, litehtml::web_color color);
    void fill(const litehtml::position &place, Color color, std::string picture = {});
    static void areasOf(litehtml::element &element, std::vector<PageDocument::Area> &areas);

    PageDocument &page_;
    const PageSource &source_;
    const PagePatience &patience_;
    std::string address_;
    int width_, rules_ = 0; // rules of the style sheets
    Fonts letters_;         // its own: the game's are in use elsewhere
    std::vector<std::unique_ptr<Font>> fonts_;
    std::unordered_set<std::uint64_t> drawn_; // each letter in each size
    int drawnPixels_ = 0;
    TextLayout layout_;
};
