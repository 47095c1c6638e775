// PageMaker: unpacks a page's pictures and lays it out, on a thread of its own: whatever a page from elsewhere contains, no
// frame waits for it, and it has passed its trial (page_trial.h). Whoever no longer wants the page lets go of its maker; only
// the program's end waits for the thread.
#pragma once

#include "engine/graphics/picture.h"
#include "page/page_document.h"

#include <future>
#include <memory>

class PageMaker {
public:
    using Files = std::map<std::string, std::string>; // by their addresses; an empty one could not be had

    PageMaker(PageSource source, Files pictures);
    ~PageMaker();
    PageMaker(const PageMaker &) = delete;
    PageMaker &operator=(const PageMaker &) = delete;

    bool done() const;

    // --- Once it is done.
    struct Made {
        std::optional<PageDocument> page; // none: it takes too much
        std::map<std::string, Picture> pictures;
        PageSource source; // which now knows how large these pictures are
    };
    Made &made() const { return work_->made; }

    // The work itself, on the thread that calls it.
    static Made make(PageSource source, const Files &files, const PagePatience &patience);

private:
    struct Work {
        PagePatience patience;
        Files files;
        Made made;
        void run();
    };
    std::shared_ptr<Work> work_;
    std::future<void> end_;
};
