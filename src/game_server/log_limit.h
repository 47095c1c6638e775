// LogLimit: while it lives, the log takes a thousand lines of each level an hour and says when it leaves out more. Strangers
// provoke lines as fast as they ask, and the log shares its disk with the players' accounts; what matters more than theirs is
// still heard.
#pragma once

#include "base/clock.h"
#include "base/log.h"

#include <map>
#include <mutex>
#include <string>

class LogLimit {
public:
    static constexpr int kMost = 1000;

    LogLimit()
        : next_(Log::setSink([this](LogLevel level, std::string_view text) { write(level, text); })) {}
    ~LogLimit() { Log::setSink(std::move(next_)); }
    LogLimit(const LogLimit &) = delete;
    LogLimit &operator=(const LogLimit &) = delete;

private:
    void write(LogLevel level, std::string_view text) {
        if (const int line = counted(level); line <= kMost)
            hand(level, text);
        else if (line == kMost + 1)
            hand(level, "further lines of this kind are left out until the hour is over");
    }
    int counted(LogLevel level) {
        constexpr std::int64_t kHour = 3'600'000'000'000;
        const std::scoped_lock lock(mutex_);
        const std::int64_t hour = Clock::current().steadyNanoseconds() / kHour;
        if (std::exchange(hour_, hour) != hour)
            counts_.clear();
        int &count = counts_[level];
        return count <= kMost ? ++count : count + 1;
    }
    void hand(LogLevel level, std::string_view text) const { next_ ? next_(level, text) : Log::writeToStandardError(level, text); }

    Log::Sink next_; // where the lines went before
    std::mutex mutex_;
    std::int64_t hour_ = -1;
    std::map<LogLevel, int> counts_;
};
