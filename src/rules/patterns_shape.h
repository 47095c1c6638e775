// Statistics of a winning hand that the pattern counters of all variants use. A set is a pair, a run, a triplet or a kan, in
// special hands also a single tile. A terminal is a 1 or a 9, an honour a wind or a dragon, a simple any other tile.
#pragma once

#include "rules/tile.h"

#include <array>
#include <span>

class WinningHand;

constexpr bool isTriplet(const Set &set) { return set.type == Meld::Pon || set.type == Meld::Kan; }

// Counts the sets of a hand, including the pair and the melds on the table.
struct HandShape {
    explicit HandShape(const WinningHand &hand);

    // 5 in an ordinary hand of 14 tiles, 6 in one of 17 tiles. Special hands have more, a win with flowers has 0.
    int sets = 0;
    int runs = 0, triplets = 0; // a kan is a triplet, too
    int kans = 0, concealedKans = 0;
    std::array<int, 4> setsInSuit{}; // the fourth suit are the honours
    int winds = 0, dragons = 0;
    int terminalRuns = 0; // 123 and 789
    int terminals = 0; // pairs, triplets and single tiles of a 1 or 9
    int setsWithFive = 0;
    int eye = -1; // the kind of the pair

    int honours() const { return setsInSuit[3]; }
    int largestSuit() const;
    bool isOneSuit() const { return honours() == 0 && largestSuit() == sets; }
    bool isOneSuitWithHonours() const { return honours() > 0 && honours() < sets && honours() + largestSuit() == sets; }
    bool onlyHonours() const { return honours() == sets; }
    bool hasEverySuit() const { return setsInSuit[0] && setsInSuit[1] && setsInSuit[2]; }

    bool everySetHasTerminal() const { return terminals + terminalRuns == sets; }
    bool everySetHasTerminalOrHonour() const { return terminals + terminalRuns + honours() == sets; }
    bool onlySimples() const { return terminals + terminalRuns + honours() == 0; }
};

// Tells which runs, triplets and pairs a hand contains. Suits count from 0, ranks from 1. There is nothing at ranks above 9.
struct SetTable {
    explicit SetTable(const WinningHand &hand);

    // How often the hand contains the run that starts at this rank.
    int runsAt(int suit, int rank) const { return runs_[suit][rank]; }
    bool hasConcealedRun(int suit, int rank) const { return concealedRun_[suit][rank]; }
    // 3 for a triplet or a kan, 2 for a pair, otherwise 0.
    int groupAt(int suit, int rank) const { return group_[suit][rank]; }
    // The sum of groupAt() over the three suits: 9 means three triplets, 8 two triplets and a pair, 6 two triplets.
    int groupsOfRank(int rank) const { return group_[0][rank] + group_[1][rank] + group_[2][rank]; }

    int concealedPons = 0; // without kans

    bool hasRunInEverySuit(int rank) const { return runs_[0][rank] && runs_[1][rank] && runs_[2][rank]; }
    // Returns how many triplets of one suit have consecutive ranks.
    int consecutiveTriplets() const;
    // Returns whether one suit contains 123, 456 and 789.
    bool hasStraight() const;
    // Returns whether the hand contains 123, 456 and 789, each in a different suit.
    bool hasMixedStraight() const;

    // How many different runs the hand contains exactly twice, three times or four times.
    struct IdenticalRuns { int twice = 0, threeTimes = 0, fourTimes = 0; };
    IdenticalRuns identicalRuns() const;

private:
    // Index 0 and those from 10 on stay empty, so that callers may ask for the neighbours of the ranks 1 to 9.
    using Ranks = std::array<int, 14>;
    std::array<Ranks, 4> runs_{}, concealedRun_{}, group_{};
};

// All orders of the three suits, for patterns that need each suit once.
inline constexpr int kSuitOrders[6][3] = {{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}};
