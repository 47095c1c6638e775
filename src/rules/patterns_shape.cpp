#include "rules/patterns_shape.h"

#include "rules/winning_hand.h"

#include <algorithm>

// Counts the sets of a winning hand by type, suit and rank: runs (Chi), triplets, kans (four of a kind) and the pair (Eye).
HandShape::HandShape(const WinningHand &hand) {
    for (const Set &set : hand.sets()) {
        const int suit = static_cast<int>(set.start.suit()), rank = set.start.rank();
        ++sets;
        ++setsInSuit[suit];
        runs += set.type == Meld::Chi;
        triplets += isTriplet(set);
        if (set.type == Meld::Kan) {
            ++kans;
            concealedKans += !set.show;
        }
        if (set.type == Meld::Eye)
            eye = set.start.type();

        if (suit == 3) { // honours
            ++(isWind(set.start.type()) ? winds : dragons);
        } else if (set.type == Meld::Chi) {
            terminalRuns += rank == 1 || rank == 7; // 123 or 789: `rank` is the lowest one
            setsWithFive += rank >= 3 && rank <= 5;
        } else {
            terminals += rank == 1 || rank == 9;
            setsWithFive += rank == 5;
        }
    }
}

int HandShape::largestSuit() const { return std::max({setsInSuit[0], setsInSuit[1], setsInSuit[2]}); }

// Enters the sets of a winning hand into tables by suit and rank: runs at their lowest rank, and groups of equal tiles with their
// size, where four tiles count as a triplet.
SetTable::SetTable(const WinningHand &hand) {
    for (const Set &set : hand.sets()) {
        const int suit = static_cast<int>(set.start.suit()), rank = set.start.rank();
        if (set.type == Meld::Chi) {
            ++runs_[suit][rank];
            concealedRun_[suit][rank] |= !set.show;
        } else {
            group_[suit][rank] += set.type == Meld::Eye ? 2 : 3;
            concealedPons += set.type == Meld::Pon && !set.show;
        }
    }
}

// Returns the length of the longest series of triplets with consecutive ranks in one suit, such as 3 for 444 555 666.
int SetTable::consecutiveTriplets() const {
    int longest = 0;
    for (int suit = 0; suit < 3; ++suit)
        for (int rank = 1, length = 0; rank <= 9; ++rank) {
            length = group_[suit][rank] == 3 ? length + 1 : 0;
            longest = std::max(longest, length);
        }
    return longest;
}

bool SetTable::hasStraight() const {
    return std::any_of(runs_.begin(), runs_.end(), [](const Ranks &runs) { return runs[1] && runs[4] && runs[7]; });
}

bool SetTable::hasMixedStraight() const {
    return std::any_of(std::begin(kSuitOrders), std::end(kSuitOrders), [this](const int(&suit)[3]) {
        return runs_[suit[0]][1] && runs_[suit[1]][4] && runs_[suit[2]][7];
    });
}

// Counts the runs that the hand contains twice, three times or four times.
SetTable::IdenticalRuns SetTable::identicalRuns() const {
    IdenticalRuns counts;
    for (int suit = 0; suit < 3; ++suit)
        for (int rank = 1; rank <= 7; ++rank) {
            counts.twice += runs_[suit][rank] == 2;
            counts.threeTimes += runs_[suit][rank] == 3;
            counts.fourTimes += runs_[suit][rank] == 4;
        }
    return counts;
}
