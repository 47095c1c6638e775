// SavingThread: writes files while the game goes on. Of each file only the newest version that waits is written, in the
// place of the one that it replaces.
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
    ~SavingThread();

    void save(std::string path, std::function<void()> write);
    void finish() const; // until everything is written

private:
    void run();

    mutable std::mutex mutex_;
    mutable std::condition_variable changed_;
    std::vector<std::pair<std::string, std::function<void()>>> waiting_;
    bool writing_ = false, ends_ = false;
    std::thread thread_; // from the first file on
};
