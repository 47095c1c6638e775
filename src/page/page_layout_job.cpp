#include "page/page_layout_job.h"

#include "page/page_trial.h"

namespace {

bool hasEnded(const std::future<void> &thread) {
    return thread.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

} // namespace

// Starts a thread that decodes the pictures and lays out the page.
PageLayoutJob::PageLayoutJob(PageSource source, Files pictures) : work_(std::make_shared<Work>()) {
    constexpr std::chrono::milliseconds kShortWait{4};
    work_->files = std::move(pictures);
    work_->result.source = std::move(source);
    thread_ = std::async(std::launch::async, [work = work_] { work->run(); });
    thread_.wait_for(kShortWait); // a short page of the game is done by then, and can be shown in this frame
}

// The destructor of the future would wait for the thread. So the future goes into a list, where it stays until the thread has
// ended.
PageLayoutJob::~PageLayoutJob() {
    static std::vector<std::future<void>> cancelledThreads;
    work_->deadline.cancel();
    std::erase_if(cancelledThreads, hasEnded);
    cancelledThreads.push_back(std::move(thread_));
}

bool PageLayoutJob::isDone() const {
    return hasEnded(thread_);
}

void PageLayoutJob::Work::run() {
    const bool isPartOfGame = result.source.address.starts_with("file:");
    if (isPartOfGame || PageTrial::passes(result.source, files, deadline))
        result = layOut(std::move(result.source), files, deadline);
}

// Decodes the pictures of a page, as long as they do not need too much memory together, and lays out the page with their sizes.
PageLayoutJob::Result PageLayoutJob::layOut(PageSource source, const Files &files, const PageDeadline &deadline) {
    constexpr std::int64_t kMaxPixels = 8 << 20; // of all pictures of a page together
    Result result;
    std::int64_t pixels = 0; // including the pictures that an earlier job has decoded for the same page
    for (const auto &[address, size] : source.pictures)
        pixels += std::int64_t{size.width} * size.height;
    for (const auto &[address, file] : files) {
        PictureSize &size = source.pictures[address];
        size = {}; // remains 0 x 0 if the picture cannot be shown
        const PictureSize statedSize = PictureSize::parse(file).value_or(PictureSize()); // 0 x 0 for a file that `decode` rejects below
        if (deadline.hasPassed() || pixels + std::int64_t{statedSize.width} * statedSize.height > kMaxPixels)
            continue;
        std::optional<Picture> picture = Picture::decode(file);
        if (!picture)
            continue;
        picture->prepareForTexture(/* withMipLevels */ false);
        size = {picture->width, picture->height};
        pixels += std::int64_t{size.width} * size.height;
        result.pictures.emplace(address, std::move(*picture));
    }
    result.page = PageDocument::layOut(source, deadline);
    result.source = std::move(source);
    return result;
}
