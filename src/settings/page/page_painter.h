// PagePainter: hears from the layout library what stands where on a page, and notes it in the document.
#pragma once

#include "engine/graphics/text_layout.h"
#include "settings/page/page_document.h"

#include <litehtml/litehtml.h>

#include <memory>

class PagePainter : public litehtml::document_container {
public:
    PagePainter(PageDocument &page, std::string_view address, int width, const PageSupplies &supplies)
        : page_(page), address_(address), width_(width), supplies_(supplies) {}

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
    void set_clip(const litehtml::position &, const litehtml::border_radiuses &, bool, bool) override {}
    void del_clip() override {}
    void get_client_rect(litehtml::position &client) const override;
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
    const Font &fontOf(litehtml::uint_ptr font) const { return *fonts_[font - 1]; }
    std::string wanted(const char *source, const char *base) const;
    TextureRef picture(const char *source, const char *base);
    void fill(const litehtml::position &place, litehtml::web_color color);
    void fill(const litehtml::position &place, Color color, TextureRef picture = nullptr);
    static void areasOf(const litehtml::element::ptr &element, std::vector<PageDocument::Area> &areas);

    PageDocument &page_;
    std::string address_;
    int width_;
    const PageSupplies &supplies_;
    std::vector<std::unique_ptr<Font>> fonts_;
    TextLayout layout_;
};
