#include "base/saving_thread.h"

#include <algorithm>

SavingThread::~SavingThread() {
    {
        const std::lock_guard lock(mutex_);
        shouldStop_ = true;
    }
    changed_.notify_all();
    if (thread_.joinable())
        thread_.join();
}

// Queues a file for the background thread. If an older version of the file is still in the queue, the new one takes its place.
void SavingThread::save(std::string path, std::function<void()> write) {
    {
        const std::lock_guard lock(mutex_);
        const auto queuedVersion = std::ranges::find(queue_, path, [](const auto &file) { return file.first; });
        if (queuedVersion == queue_.end())
            queue_.emplace_back(std::move(path), std::move(write));
        else
            queuedVersion->second = std::move(write);
    }
    if (!thread_.joinable())
        thread_ = std::thread([this] { run(); });
    changed_.notify_all();
}

void SavingThread::waitUntilSaved() const {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return queue_.empty() && !isWriting_; });
}

// Writes the queued files in the background. Ends when the object is destroyed, but not before the queue is empty. The lock is
// released while a file is written, so that save() never has to wait for the disk.
void SavingThread::run() {
    std::unique_lock lock(mutex_);
    while (true) {
        changed_.wait(lock, [this] { return shouldStop_ || !queue_.empty(); });
        if (queue_.empty())
            return;
        const auto write = std::move(queue_.front().second);
        queue_.erase(queue_.begin());
        isWriting_ = true;
        lock.unlock();
        write();
        lock.lock();
        isWriting_ = false;
        changed_.notify_all();
    }
}
