// PageContainer hides the differences between the supported versions of the layout library litehtml.
#pragma once

#include <litehtml/litehtml.h>

#include <vector>

// Contains the callbacks of all versions. Each version calls only those that it knows.
class PageContainer : public litehtml::document_container {
public:
    virtual void draw_background(litehtml::uint_ptr, const litehtml::background_paint &paint) = 0;
    virtual void draw_background(litehtml::uint_ptr canvas, const std::vector<litehtml::background_paint> &paints) {
        for (auto paint = paints.rbegin(); paint != paints.rend(); ++paint) // the first one is the topmost
            draw_background(canvas, *paint);
    }
    virtual void set_clip(const litehtml::position &, const litehtml::border_radiuses &, bool, bool) {}
    virtual void set_clip(const litehtml::position &, const litehtml::border_radiuses &) {}
};

// Parses a page. `styles` is the default style sheet. Layout happens later, in document::render().
inline litehtml::document::ptr parsePage(const char *html, PageContainer &container, const char *styles) {
#if __has_include(<litehtml/master_css.h>) // since 0.7
    return litehtml::document::createFromString(html, &container, styles);
#else
    litehtml::context context; // needed only while the page is parsed
    context.load_master_stylesheet(styles);
    return litehtml::document::createFromUTF8(html, &container, &context);
#endif
}
