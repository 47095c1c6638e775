// PageTrial: a page from elsewhere is first made by a program of its own, which is held to little time and memory. A page
// that hangs, swells or crashes it is given up; the game does the same work with the same bytes only after that, for nothing
// could end the layout library there.
#pragma once

#include "page/page_maker.h"

class PageTrial {
public:
    // Where no program can be started, no page passes.
    static bool passes(const PageSource &source, const PageMaker::Files &files, const PagePatience &patience);
    // All that the other program does.
    [[noreturn]] static void run();
};
