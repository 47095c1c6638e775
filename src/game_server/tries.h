// Tries: how often somebody may guess. Wrong passwords and codes are counted for each address and for the account that
// they aim at; who has guessed too often waits until the time is over, whatever he says then.
#pragma once

#include "base/clock.h"

#include <map>
#include <string>

class Tries {
public:
    bool isOpen(const std::string &who) {
        const auto found = wrong_.find(who);
        return found == wrong_.end() || found->second.count < kMost || isOver(found->second);
    }
    void addWrong(const std::string &who) {
        if (wrong_.size() >= kRemembered)
            std::erase_if(wrong_, [this](const auto &entry) { return isOver(entry.second); });
        Wrong &own = wrong_[who];
        if (isOver(own))
            own = {now(), 0};
        ++own.count;
    }

private:
    struct Wrong {
        std::int64_t since = 0;
        int count = 0;
    };
    static constexpr int kMost = 20;
    static constexpr std::int64_t kMilliseconds = 10 * 60 * 1000;
    static constexpr std::size_t kRemembered = 100'000;

    static std::int64_t now() { return Clock::current().utcMilliseconds(); }
    static bool isOver(const Wrong &wrong) { return now() - wrong.since >= kMilliseconds; }

    std::map<std::string, Wrong> wrong_;
};
