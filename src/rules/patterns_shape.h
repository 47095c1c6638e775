// What the fan counters of all variants ask of a winning hand's reading: its parts counted by form, suit and
// rank, and the table of its runs and triplets by kind. Both are gathered once and then only read.
#pragma once

#include "rules/tile.h"

#include <array>
#include <span>

class WinningHand;

constexpr bool isWind(int kind) { return kind >= 27 && kind <= 30; }
constexpr bool isDragon(int kind) { return kind >= 31 && kind <= 33; }
constexpr bool isTriplet(const Set &set) { return set.type == Meld::Pon || set.type == Meld::Kan; }

// Counts of sets, eye and declared melds included. They do not depend on which sets are shown, so they hold
// before and after the winning tile has been given to a set.
struct HandShape {
    explicit HandShape(const WinningHand &hand);

    int sets = 0;
    int runs = 0, triplets = 0; // kans are triplets too
    int kans = 0, concealedKans = 0;
    std::array<int, 4> inSuit{};
    int winds = 0, dragons = 0;
    // Of the suited sets: pairs, triplets and singles of a 1 or 9, runs that hold one, sets that hold a 5.
    int terminals = 0, terminalRuns = 0, fives = 0;
    int eye = -1; // the kind of the last pair

    int honours() const { return inSuit[3]; }
    int largestSuit() const;
    bool oneSuit() const { return honours() == 0 && largestSuit() == sets; }
    bool oneSuitAndHonours() const { return honours() > 0 && honours() < sets && honours() + largestSuit() == sets; }
    bool onlyHonours() const { return honours() == sets; }
    bool everySuit() const { return inSuit[0] && inSuit[1] && inSuit[2]; }

    bool onlyTerminals() const { return terminals + terminalRuns == sets; }
    bool onlyTerminalsAndHonours() const { return terminals + terminalRuns + honours() == sets; }
    bool onlySimples() const { return terminals + terminalRuns + honours() == 0; }
};

// Runs by their first kind; pairs and triplets by theirs, as their number of tiles (a kan counts as three).
struct SetTable {
    explicit SetTable(const WinningHand &hand);

    // The patterns below ask for a suit and a rank from 1; ranks beyond 9 hold nothing.
    int runsAt(int suit, int rank) const { return runs_[suit][rank]; }
    bool concealedRunAt(int suit, int rank) const { return concealedRun_[suit][rank]; }
    int groupAt(int suit, int rank) const { return group_[suit][rank]; }

    int concealedPons = 0; // kans are counted in the shape

    int groupsOfRank(int rank) const { return group_[0][rank] + group_[1][rank] + group_[2][rank]; }
    bool runInEverySuit(int rank) const { return runs_[0][rank] && runs_[1][rank] && runs_[2][rank]; }
    // The most triplets of consecutive ranks in one suit.
    int longestTripletRow() const;
    // Whether one suit holds 123, 456 and 789.
    bool straight() const;
    bool mixedStraight() const;

    // How many kinds of run the hand holds exactly two, three or four times.
    struct Identical { int pairs = 0, threes = 0, fours = 0; };
    Identical identicalRuns() const;

private:
    // Index 0 and the ranks from 10 stay empty, so that a look beyond a suit's end finds nothing.
    using Ranks = std::array<int, 14>;
    std::array<Ranks, 4> runs_{}, concealedRun_{}, group_{};
};

// The orders in which the three suits can be given to three places.
inline constexpr int kSuitOrders[6][3] = {{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}};
