#include "base/saving_thread.h"

#include <algorithm>

SavingThread::~SavingThread() {
    {
        const std::lock_guard lock(mutex_);
        ends_ = true;
    }
    changed_.notify_all();
    if (thread_.joinable())
        thread_.join();
}

void SavingThread::save(std::string path, std::function<void()> write) {
    {
        const std::lock_guard lock(mutex_);
        const auto older = std::ranges::find(waiting_, path, [](const auto &file) { return file.first; });
        if (older == waiting_.end())
            waiting_.emplace_back(std::move(path), std::move(write));
        else
            older->second = std::move(write);
    }
    if (!thread_.joinable())
        thread_ = std::thread([this] { run(); });
    changed_.notify_all();
}

void SavingThread::finish() const {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return waiting_.empty() && !writing_; });
}

void SavingThread::run() {
    std::unique_lock lock(mutex_);
    while (true) {
        changed_.wait(lock, [this] { return ends_ || !waiting_.empty(); });
        if (waiting_.empty())
            return;
        const auto write = std::move(waiting_.front().second);
        waiting_.erase(waiting_.begin());
        writing_ = true;
        lock.unlock();
        write();
        lock.lock();
        writing_ = false;
        changed_.notify_all();
    }
}
