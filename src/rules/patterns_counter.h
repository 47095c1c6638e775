// What the pattern counters of all variants share. A counter finds the patterns of one winning hand, step by step. Later
// steps remove patterns that a more valuable one includes, so the order of the steps is part of the rules.
#pragma once

#include "rules/patterns_shape.h"
#include "rules/patterns_tables.h"
#include "rules/winning_hand.h"

#include <algorithm>
#include <initializer_list>
#include <span>

// The concealed sets that the winning tile may have completed. If a hand contains 456 and 66, for example, a 6 can have
// completed the run or the pair.
class CompletedSetCandidates {
public:
    // If no set contains the winning tile, the caller made a mistake. This is logged, and the first tile of the first set
    // becomes the winning tile.
    explicit CompletedSetCandidates(WinningHand &hand);

    bool empty() const { return count_ == 0; }
    int size() const { return empty() ? 1 : count_; }
    // Returns one of the sets. After a win on a discard it counts as open, and all other sets from the hand as concealed.
    Set &select(int index);
    Set &selectLast() { return select(size() - 1); }

private:
    WinningHand &hand_;
    std::array<int, 4> setIndexes_{};
    int count_ = 0;
};

// Returns whether the winning tile was the only one that could complete this run: the middle tile, the 3 of 123 or the 7 of 789.
bool isNarrowWait(const Set &run, const Tile &winningTile);
// Returns how many tiles of the concealed hand have each rank.
std::array<int, 10> countRanks(const WinningHand &hand);
// Returns whether the hand contains the ranks 1112345678999 after one tile of `ignoredRank` is taken away (0: none).
bool hasNineGates(const WinningHand &hand, int ignoredRank);
// Each seat has two flowers of its own. Returns how many of them the winner holds.
int countSeatFlowers(const WinningHand &hand);
// Returns whether the hand contains all four seasons or all four plants.
bool hasFlowerSet(const WinningHand &hand);
// Returns whether the dealer wins or discarded the winning tile.
bool isDealerInvolved(const WinningHand &hand);

template <MJ_TYPE TYPE>
class PatternCounter {
protected:
    // A pattern, given by its English name. The compiler looks it up and rejects a name that the variant does not have.
    struct Name {
        consteval Name(std::string_view englishName) {
            for (const PatternRow &row : patternTable(TYPE)) {
                ++id;
                if (row.englishName == englishName)
                    return;
            }
            throw "no pattern of this variant has this name";
        }
        consteval Name(const char *englishName) : Name(std::string_view(englishName)) {}
        int id = 0;
    };

    explicit PatternCounter(WinningHand &winningHand) : hand(winningHand), shape(winningHand) {}

    void add(Name name) { add(name, fanOf(name)); }
    void add(Name name, int fan) { hand.add(name.id, fan); }
    void addIf(bool condition, Name name) {
        if (condition)
            add(name);
    }
    // Adds the pattern once, with its fan multiplied by `times`.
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

    // A triplet of a wind that is both the prevailing wind and the seat's wind scores twice.
    void addHonourTriplets(Name prevailingWindTriplet, Name seatWindTriplet, Name dragonTriplet) {
        for (const Set &set : hand.sets()) {
            if (!isTriplet(set))
                continue;
            const int kind = set.start.type();
            addIf(kind == prevailingWind(), prevailingWindTriplet);
            addIf(kind == seatWind(), seatWindTriplet);
            addIf(isDragon(kind), dragonTriplet);
        }
    }

    // Adds the pattern of a hand in which every set contains a 1, a 9 or an honour. Returns false if the hand has another set.
    bool addTerminalPatterns() {
        if (shape.everySetHasTerminal())
            shape.terminalRuns ? add("terminal in every set") : add("only terminals");
        else if (!shape.everySetHasTerminalOrHonour())
            return false;
        else if (!has("only honours"))
            shape.terminalRuns ? add("terminal or honour in every set") : add("only terminals and honours");
        return true;
    }

    // The kinds of tiles that show these winds.
    int prevailingWind() const { return kFirstWind + hand.numRound / 4; }
    int seatWind() const { return kFirstWind + hand.position; }

    WinningHand &hand;
    const HandShape shape;
};
