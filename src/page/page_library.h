// The layout library as the painter sees it. Its releases ask for some things differently, and only this file knows them all.
#pragma once

#include <litehtml/litehtml.h>

#include <vector>

// Has every release's form of a question: the library asks the one that it knows.
class PageContainer : public litehtml::document_container {
public:
    virtual void draw_background(litehtml::uint_ptr, const litehtml::background_paint &paint) = 0;
    virtual void draw_background(litehtml::uint_ptr canvas, const std::vector<litehtml::background_paint> &paints) {
        for (auto paint = paints.rbegin(); paint != paints.rend(); ++paint) // the first one lies on top
            draw_background(canvas, *paint);
    }
    virtual void set_clip(const litehtml::position &, const litehtml::border_radiuses &, bool, bool) {}
    virtual void set_clip(const litehtml::position &, const litehtml::border_radiuses &) {}
};

inline litehtml::document::ptr readPage(const char *html, PageContainer &container, const char *styles) {
#if __has_include(<litehtml/master_css.h>) // since 0.7
    return litehtml::document::createFromString(html, &container, styles);
#else
    litehtml::context context; // is asked only while the page is read
    context.load_master_stylesheet(styles);
    return litehtml::document::createFromUTF8(html, &container, &context);
#endif
}
