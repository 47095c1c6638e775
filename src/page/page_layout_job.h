// PageLayoutJob: decodes the pictures of a web page and lays it out on its own thread, so that no frame has to wait, whatever
// the page contains. A page from the web must first pass its trial (see PageTrial). Destroying the job cancels it without
// waiting; only the end of the program waits for the thread.
#pragma once

#include "engine/graphics/picture.h"
#include "page/page_document.h"

#include <future>
#include <memory>

class PageLayoutJob {
public:
    using Files = std::map<std::string, std::string>; // contents by address; empty if the file could not be fetched

    PageLayoutJob(PageSource source, Files pictures);
    ~PageLayoutJob();
    PageLayoutJob(const PageLayoutJob &) = delete;
    PageLayoutJob &operator=(const PageLayoutJob &) = delete;

    bool isDone() const;

    struct Result {
        std::optional<PageDocument> page; // nullopt if the page needs too much time or memory
        std::map<std::string, Picture> pictures;
        PageSource source; // as before, with the sizes of these pictures
    };
    // May be called only when isDone() returns true.
    Result &result() const { return work_->result; }

    // Does the work on the calling thread, without a trial.
    static Result layOut(PageSource source, const Files &files, const PageDeadline &deadline);

private:
    // Shared with the thread, which can outlive the job.
    struct Work {
        PageDeadline deadline;
        Files files;
        Result result;
        void run();
    };
    std::shared_ptr<Work> work_;
    std::future<void> thread_;
};
