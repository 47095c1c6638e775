// Tries: how often somebody may guess a secret. Wrong guesses are counted for what they have in common: the account that
// makes them or that they aim at, and the household that they come from, which may be a whole club and has more of them.
// Who has guessed too often waits until the time is over, whatever he says then.
//
//     if (!call.tries.isRight(call.guesses("room numbers"), [&] { return joins(call); }))
//         return APIError::RoomCodeInputError;
//
// Other things that nobody may do for ever are counted in the same way: areOpen() before, add() afterwards.
#pragma once

#include "base/clock.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <string>
#include <vector>

class Tries {
public:
    static constexpr int kOfAccount = 20, kOfHousehold = 10 * kOfAccount;
    struct Count {
        std::string name;
        int most = kOfAccount;
        std::chrono::nanoseconds lasts = std::chrono::minutes(10);
    };
    using Counts = std::vector<Count>;

    bool areOpen(const Counts &counts) const {
        return std::ranges::all_of(counts, [this](const Count &count) {
            const auto found = wrong_.find(count.name);
            return found == wrong_.end() || found->second.count < count.most || isOver(found->second);
        });
    }
    template <class Guess>
    bool isRight(const Counts &counts, Guess guess) {
        if (!areOpen(counts))
            return false;
        if (guess())
            return true;
        add(counts);
        return false;
    }
    void add(const Counts &counts) {
        if (wrong_.size() >= kRemembered)
            std::erase_if(wrong_, [](const auto &entry) { return isOver(entry.second); });
        for (const Count &count : counts) {
            Wrong &own = wrong_[count.name];
            if (isOver(own))
                own = {now() + count.lasts.count()};
            ++own.count;
        }
    }

private:
    struct Wrong {
        std::int64_t until = 0;
        int count = 0;
    };
    static constexpr std::size_t kRemembered = 100'000;

    static std::int64_t now() { return Clock::current().steadyNanoseconds(); }
    static bool isOver(const Wrong &wrong) { return now() >= wrong.until; }

    std::map<std::string, Wrong> wrong_;
};
