// SavingThread: writes files in the background, in the order in which they were queued. If a newer version of a file is queued
// before the older one has been written, only the newer one is written.
#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

class SavingThread {
public:
    ~SavingThread(); // writes all queued files first

    // `write` writes the file; the path only identifies it in the queue.
    void save(std::string path, std::function<void()> write);
    void waitUntilSaved() const;

private:
    void run();

    mutable std::mutex mutex_;
    mutable std::condition_variable changed_;
    std::vector<std::pair<std::string, std::function<void()>>> queue_;
    bool isWriting_ = false, shouldStop_ = false;
    std::thread thread_; // starts with the first file
};
