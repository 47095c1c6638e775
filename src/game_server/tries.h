// Tries: how often somebody may guess a secret. Wrong guesses are counted for what they have in common: the address that
// they come from, the account that they aim at. Who has guessed too often waits until the time is over, whatever he says
// then.
//
//     if (!call.tries.isRight({"room numbers from " + call.household()}, [&] { return joins(call); }))
//         return APIError::RoomCodeInputError;
#pragma once

#include "base/clock.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

class Tries {
public:
    using Counts = std::vector<std::string>; // their names

    bool areOpen(const Counts &counts) const {
        return std::ranges::all_of(counts, [this](const std::string &name) {
            const auto found = wrong_.find(name);
            return found == wrong_.end() || found->second.count < kMost || isOver(found->second);
        });
    }
    template <class Guess>
    bool isRight(const Counts &counts, Guess guess) {
        if (!areOpen(counts))
            return false;
        if (guess())
            return true;
        for (const std::string &name : counts)
            addWrong(name);
        return false;
    }

private:
    struct Wrong {
        std::int64_t since = 0;
        int count = 0;
    };
    static constexpr int kMost = 20;
    static constexpr std::int64_t kLasts = 10 * 60 * 1'000'000'000LL;
    static constexpr std::size_t kRemembered = 100'000;

    void addWrong(const std::string &name) {
        if (wrong_.size() >= kRemembered)
            std::erase_if(wrong_, [this](const auto &entry) { return isOver(entry.second); });
        Wrong &own = wrong_.try_emplace(name, Wrong{now()}).first->second;
        if (isOver(own))
            own = {now()};
        ++own.count;
    }
    static std::int64_t now() { return Clock::current().steadyNanoseconds(); }
    static bool isOver(const Wrong &wrong) { return now() - wrong.since >= kLasts; }

    std::map<std::string, Wrong> wrong_;
};
