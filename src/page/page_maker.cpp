#include "page/page_maker.h"

#include "page/page_trial.h"

namespace {

bool hasEnded(const std::future<void> &thread) {
    return thread.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

} // namespace

PageMaker::PageMaker(PageSource source, Files pictures) : work_(std::make_shared<Work>()) {
    constexpr std::chrono::milliseconds kMoment{4};
    work_->files = std::move(pictures);
    work_->made.source = std::move(source);
    end_ = std::async(std::launch::async, [work = work_] { work->run(); });
    end_.wait_for(kMoment); // most pages are there at once
}

// The end of such a thread would be waited for where its future is destroyed.
PageMaker::~PageMaker() {
    static std::vector<std::future<void>> left;
    work_->patience.lose();
    std::erase_if(left, hasEnded);
    left.push_back(std::move(end_));
}

bool PageMaker::done() const {
    return hasEnded(end_);
}

void PageMaker::Work::run() {
    const bool isOurs = made.source.address.starts_with("file:"); // it came with the game
    if (isOurs || PageTrial::passes(made.source, files, patience))
        made = make(std::move(made.source), files, patience);
}

PageMaker::Made PageMaker::make(PageSource source, const Files &files, const PagePatience &patience) {
    constexpr std::int64_t kMostPixels = 8 << 20; // of all pictures of a page
    Made made;
    std::int64_t pixels = 0;
    for (const auto &[address, extent] : source.pictures)
        pixels += std::int64_t{extent.width} * extent.height;
    for (const auto &[address, file] : files) {
        PictureExtent &extent = source.pictures[address] = {};
        const PictureExtent stated = PictureExtent::read(file).value_or(PictureExtent());
        if (patience.isOver() || pixels + std::int64_t{stated.width} * stated.height > kMostPixels)
            continue;
        std::optional<Picture> picture = Picture::decode(file);
        if (!picture)
            continue;
        picture->readyForTexture(false);
        extent = {picture->width, picture->height};
        pixels += std::int64_t{extent.width} * extent.height;
        made.pictures.emplace(address, std::move(*picture));
    }
    made.page = PageDocument::layOut(source, patience);
    made.source = std::move(source);
    return made;
}
