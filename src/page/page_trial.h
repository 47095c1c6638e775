// PageTrial: protects the game from web pages that hang or crash the layout library, which cannot be stopped once it has
// started. Each page from the web is first laid out in a separate process, the program page_trial, whose time and memory are
// limited. Only if that succeeds does the game lay out the same page itself.
#pragma once

#include "page/page_layout_job.h"

class PageTrial {
public:
    // Runs the trial in a new process and waits for the result. Returns false also if the process cannot be started.
    static bool passes(const PageSource &source, const PageLayoutJob::Files &files, const PageDeadline &deadline);
    // The main function of the program page_trial.
    [[noreturn]] static void run();
};
