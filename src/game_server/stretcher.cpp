#include "game_server/stretcher.h"

#include <sys/resource.h>

namespace {

constexpr int kThreads = 2, kLeavesOthersAhead = 10;
constexpr std::size_t kPlaces = 16; // a third of a second

} // namespace

Stretcher::Stretcher(std::string salt) : salt_(std::move(salt)) {
    for (int i = 0; i < kThreads; ++i)
        threads_.emplace_back([this](const std::stop_token &ends) { work(ends); });
}

std::future<std::string> Stretcher::begin(ChosenPassword password) {
    const std::scoped_lock lock(mutex_);
    if (waiting_.size() >= kPlaces)
        return {};
    waiting_.emplace_back([this, password = std::move(password)] { return stretched(password, salt_); });
    hasWork_.notify_one();
    return waiting_.back().get_future();
}

void Stretcher::work(const std::stop_token &ends) {
    setpriority(PRIO_PROCESS, 0, kLeavesOthersAhead); // of this thread alone
    std::unique_lock lock(mutex_);
    while (hasWork_.wait(lock, ends, [this] { return !waiting_.empty(); }) && !ends.stop_requested()) {
        std::packaged_task<std::string()> next = std::move(waiting_.front());
        waiting_.pop_front();
        lock.unlock();
        next();
        lock.lock();
    }
}
