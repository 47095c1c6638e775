// What the fan counters of the variants share. A counter runs its steps over one winning hand in a fixed order:
// later steps take back what earlier ones added, so the order is part of the rules.
#pragma once

#include "rules/patterns_shape.h"
#include "rules/patterns_tables.h"
#include "rules/winning_hand.h"

#include <algorithm>
#include <initializer_list>
#include <span>

// The sets that the winning tile may have completed, in slot order: of those from the concealed hand, the pairs,
// triplets and singles of its kind and the runs that hold it.
class CompletedSets {
public:
    explicit CompletedSets(WinningHand &hand);

    // None is an error of the caller's: it is logged, and the hand is taken as won on the start of its first set.
    bool none() const { return count_ == 0; }
    int size() const { return none() ? 1 : count_; }
    // Makes one of them the completed set: a discard shows the set that it completes, and no other.
    Set &choose(int index);
    Set &chooseLast() { return choose(size() - 1); }

private:
    WinningHand &hand_;
    std::array<int, 4> slot_{};
    int count_ = 0;
};

// Whether the run was completed at its middle or at its closed end (3 of 123, 7 of 789).
bool isNarrowWait(const Set &run, const Tile &winning);
// How many tiles of the concealed hand have each rank.
std::array<int, 10> ranksHeld(const WinningHand &hand);
// Whether the hand's ranks hold 1112345678999, one tile of rank `without` left aside (0: none).
bool holdsNineGates(const WinningHand &hand, int without);
// The hand's flowers that belong to the winner's seat.
int ownFlowers(const WinningHand &hand);
// Whether one of the two sets of four flowers is complete.
bool hasFlowerSet(const WinningHand &hand);
// Whether the dealer takes part in the payment, so that his extra counts.
bool dealerPaysOrWins(const WinningHand &hand);

template <MJ_TYPE TYPE>
class PatternCounter {
protected:
    // A pattern by its name, looked up while the program is compiled.
    struct Name {
        consteval Name(const char *name) : id(patternId(TYPE, name)) {
            if (id == 0)
                throw "no pattern of this variant has this name";
        }
        int id;
    };

    explicit PatternCounter(WinningHand &winning) : hand(winning), shape(winning) {}

    void add(Name name) { add(name, fanOf(name)); }
    void add(Name name, int fan) { hand.add(name.id, fan); }
    void addIf(bool condition, Name name) {
        if (condition)
            add(name);
    }
    // A pattern that is found several times scores so many times its fan.
    void addTimes(int times, Name name) {
        if (times > 0)
            add(name, times * fanOf(name));
    }
    void remove(Name name) { hand.remove(name.id); }
    void remove(std::initializer_list<Name> names) {
        for (const Name name : names)
            remove(name);
    }
    static int fanOf(Name name) { return patternTable(TYPE)[name.id - 1].fan; }
    bool has(Name name) const { return hand.check(name.id); }

    void honourTriplets(Name ofRound, Name ofSeat, Name ofDragon) {
        for (const Set &set : hand.parts()) {
            if (!isTriplet(set))
                continue;
            const int kind = set.start.type();
            addIf(kind == roundWind(), ofRound);
            addIf(kind == seatWind(), ofSeat);
            addIf(isDragon(kind), ofDragon);
        }
    }

    // A 1, a 9 or an honour in every set, in the variants that name it so. False when the hand is no such hand.
    bool terminalsInEverySet() {
        if (shape.onlyTerminals())
            shape.terminalRuns ? add("純全帶么") : add("清么九");
        else if (!shape.onlyTerminalsAndHonours())
            return false;
        else if (!has("字一色"))
            shape.terminalRuns ? add("混全帶么") : add("混么九");
        return true;
    }

    int roundWind() const { return 27 + hand.numRound / 4; }
    int seatWind() const { return 27 + hand.position; }

    WinningHand &hand;
    const HandShape shape;
};
