// Tries: how often somebody may guess a secret. Wrong guesses are counted for what they have in common: the account that
// makes them or that they aim at, and the household that they come from, which may be a whole club and has more of them.
// Who has guessed too often waits until the time is over, whatever he says then.
//
//     if (!call.tries.isRight(call.guesses("room numbers"), [&] { return joins(call); }))
//         return APIError::RoomCodeInputError;
#pragma once

#include "base/clock.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

class Tries {
public:
    static constexpr int kOfAccount = 20, kOfHousehold = 10 * kOfAccount;
    struct Count {
        std::string name;
        int most = kOfAccount;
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
        for (const Count &count : counts)
            addWrong(count.name);
        return false;
    }

private:
    struct Wrong {
        std::int64_t since = 0;
        int count = 0;
    };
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
