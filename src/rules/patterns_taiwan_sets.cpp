#include "foundation/core/alt_debug.h"
#include "rules/patterns_taiwan.h"

namespace {

// How often the hand contains a certain series of three runs, and how often all three of them are concealed.
struct SeriesCount {
    int all = 0, concealed = 0;
};

struct RunPosition {
    int suit, startRank;
};

class TaiwanSetCounter : TaiwanPatterns {
public:
    TaiwanSetCounter(WinningHand &winningHand, const Set &completed)
        : TaiwanPatterns(winningHand), completedSet(completed), table(winningHand) {}

    void count() {
        if (shape.sets <= 6) {
            addConcealedTriplets();
            addSameTriplets();
            addConsecutiveTriplets();
            addMixedConsecutiveTriplets();
            addIdenticalRuns();
            addRunSeries();
            addSameRuns();
        }
        addFourOfAKind();
        if (!has("heavenly hand"))
            addWaitPatterns();
        addSituationPatterns();
    }

private:
    // The patterns for kans include the same number of concealed triplets.
    void addConcealedTriplets() {
        // In this variant, open kans count as concealed triplets, too.
        const int count = table.concealedPons + shape.kans;
        AltDebug::Debug::Log("anko:", count);
        switch (count) {
        case 2: return addIf(!has("two kans"), "two concealed triplets");
        case 3: return addIf(!has("three kans"), "three concealed triplets");
        case 4: return addIf(!has("four kans"), "four concealed triplets");
        case 5:
            if (has("five kans"))
                return;
            add("five concealed triplets");
            remove({"all triplets", "concealed hand"});
            replaceConcealedSelfDraw();
        }
    }

    // Triplets of the same rank in several suits. groupsOfRank() adds 3 for each triplet and 2 for a pair.
    void addSameTriplets() {
        int threeTriplets = 0, twoTripletsAndPair = 0, twoTriplets = 0;
        for (int rank = 1; rank <= 9; ++rank) {
            threeTriplets += table.groupsOfRank(rank) == 9;
            twoTripletsAndPair += table.groupsOfRank(rank) == 8;
            twoTriplets += table.groupsOfRank(rank) == 6;
        }
        addTimes(threeTriplets, "same triplet in three suits");
        addTimes(twoTripletsAndPair, "same triplet in two suits and pair");
        addTimes(twoTriplets, "same triplet in two suits");
    }

    // Two consecutive triplets only count if there is no triplet or pair of the rank below or above them.
    void addConsecutiveTriplets() {
        int threeTriplets = 0, twoTripletsAndPair = 0, twoTriplets = 0, onesAndNines = 0;
        for (int suit = 0; suit < 3; ++suit) {
            for (int rank = 1; rank <= 8; ++rank) {
                const int first = table.groupAt(suit, rank), second = table.groupAt(suit, rank + 1);
                if (!first || !second)
                    continue;
                if (const int third = table.groupAt(suit, rank + 2)) {
                    threeTriplets += first + second + third == 9;
                    twoTripletsAndPair += first + second + third == 8;
                } else {
                    twoTriplets += first + second == 6 && !table.groupAt(suit, rank - 1);
                }
            }
            onesAndNines += table.groupAt(suit, 1) + table.groupAt(suit, 9) == 6;
        }
        addTimes(threeTriplets, "three consecutive triplets");
        addTimes(twoTripletsAndPair, "two consecutive triplets and pair");
        addTimes(twoTriplets, "two consecutive triplets");
        addTimes(onesAndNines, "triplets of 1 and 9");
    }

    // Triplets of three consecutive ranks, each in a different suit. groupAt() is 3 for a triplet and 2 for a pair.
    void addMixedConsecutiveTriplets() {
        int threeTriplets = 0, twoTripletsAndPair = 0;
        for (int rank = 1; rank <= 7; ++rank)
            for (const auto &suit : kSuitOrders) {
                const int first = table.groupAt(suit[0], rank), second = table.groupAt(suit[1], rank + 1),
                          third = table.groupAt(suit[2], rank + 2);
                if (!first || !second || !third)
                    continue;
                threeTriplets += first + second + third == 9;
                twoTripletsAndPair += first + second + third == 8;
            }
        addTimes(threeTriplets, "three mixed consecutive triplets");
        addTimes(twoTripletsAndPair, "two mixed consecutive triplets and pair");
    }

    void addIdenticalRuns() {
        const auto identical = table.identicalRuns();
        addTimes(identical.threeTimes, "three identical runs");
        addTimes(identical.fourTimes, "four identical runs");
        addIf(identical.twice == 2, "twice two identical runs");
        addIf(identical.twice == 1, "two identical runs");

        // Two identical runs are also three pairs: 112233. Four such runs, a pair and a triplet make seven pairs and a triplet.
        const int pairsAndPons = shape.sets - shape.runs - shape.kans;
        if (hand.menzen && (identical.twice == 2 || identical.fourTimes) && pairsAndPons == 2)
            add("seven pairs and triplet");
    }

    // Adds the patterns of three runs whose lowest ranks are one, two or three apart, in one suit or each in a different one.
    void addRunSeries() {
        SeriesCount oneApart, twoApart, straights, mixedOneApart, mixedStraights;
        for (int rank = 1; rank <= 7; ++rank) {
            for (const auto &suit : kSuitOrders) {
                countSeries(mixedOneApart, {suit[0], rank}, {suit[1], rank + 1}, {suit[2], rank + 2});
                if (rank == 1)
                    countSeries(mixedStraights, {suit[0], 1}, {suit[1], 4}, {suit[2], 7});
            }
            for (int suit = 0; suit < 3; ++suit) {
                countSeries(oneApart, {suit, rank}, {suit, rank + 1}, {suit, rank + 2});
                countSeries(twoApart, {suit, rank}, {suit, rank + 2}, {suit, rank + 4});
                if (rank == 1)
                    countSeries(straights, {suit, 1}, {suit, 4}, {suit, 7});
            }
        }
        addSeries(mixedOneApart, "concealed mixed runs one apart", "mixed runs one apart");
        addSeries(oneApart, "concealed runs one apart", "runs one apart");
        addSeries(twoApart, "concealed runs two apart", "runs two apart");
        addSeries(straights, "concealed straight", "open straight");
        addSeries(mixedStraights, "concealed mixed straight", "open mixed straight");
    }

    // Increases the count if the hand contains all three runs.
    void countSeries(SeriesCount &count, RunPosition first, RunPosition second, RunPosition third) const {
        const auto exists = [this](RunPosition run) { return table.runsAt(run.suit, run.startRank) > 0; };
        const auto isConcealed = [this](RunPosition run) { return table.hasConcealedRun(run.suit, run.startRank); };
        if (!exists(first) || !exists(second) || !exists(third))
            return;
        ++count.all;
        count.concealed += isConcealed(first) && isConcealed(second) && isConcealed(third);
    }

    void addSeries(const SeriesCount &count, Name concealedPattern, Name openPattern) {
        addTimes(count.concealed, concealedPattern);
        addTimes(count.all - count.concealed, openPattern);
    }

    void addSameRuns() {
        for (int rank = 1; rank <= 7; ++rank) {
            if (!table.hasRunInEverySuit(rank))
                continue;
            const bool concealed = table.hasConcealedRun(0, rank) && table.hasConcealedRun(1, rank) &&
                                   table.hasConcealedRun(2, rank);
            concealed ? add("concealed same run in three suits") : add("same run in three suits");
        }
    }

    // Adds the patterns for kinds of which the hand uses all four tiles without a kan: 123444, for example.
    void addFourOfAKind() {
        std::array<int, 34> tileCounts{};
        std::array<bool, 34> isOpen{};
        for (const Set &set : hand.sets()) {
            const int firstKind = set.start.type(), lastKind = set.type == Meld::Chi ? firstKind + 2 : firstKind;
            for (int kind = firstKind; kind <= lastKind; ++kind) {
                tileCounts[kind] += tilesOfEachKind(set.type);
                isOpen[kind] |= set.show;
            }
        }
        int open = 0, concealed = 0;
        for (int kind = 0; kind < 34; ++kind)
            if (tileCounts[kind] == 4)
                ++(isOpen[kind] ? open : concealed);
        addTimes(open, "four of a kind without kan");
        addTimes(concealed, "concealed four of a kind without kan");
    }

    static int tilesOfEachKind(Meld type) {
        switch (type) {
        case Meld::Eye: return 2;
        case Meld::Pon: return 3;
        case Meld::Kan: return 0; // is not counted here
        default: return 1;
        }
    }

    // Patterns for a hand that was difficult to complete. `real_ready_hand` contains the kinds of tiles that it was waiting for.
    void addWaitPatterns() {
        const std::size_t waitCount = hand.real_ready_hand.size();
        AltDebug::Debug::Log("check獨獨, real_ready_hand.size() = ", waitCount, ", type = ", completedSet.type);
        if (waitCount == 1) {
            addIf(hand.tiles.size() > 2 || (shape.concealedKans > 0 && !has("five kans")), "single wait");
        } else if (waitCount > 1) {
            addIf(completedSet.type == Meld::Pon, "two pairs wait");
            addIf(completedSet.type == Meld::Eye || isNarrowWait(completedSet, hand.winning_tile) ||
                      (completedSet.type == Meld::Single && has("thirteen orphans")),
                  "narrow wait");
        }
    }

    void addSituationPatterns() {
        addIf(hand.lastShownTile, "last copy");
        addIf(hand.num_winner == 2, "two winners");
        addIf(hand.num_winner == 3, "three winners");
        if (!hand.first_discard) {
            addIf(hand.sea_tile_number <= 7, "within seven discards");
            addIf(hand.sea_tile_number >= 8 && hand.sea_tile_number <= 10, "within ten discards");
        }
        if (!hand.self_pick && hand.robbingKan) {
            add("robbing a kan");
            remove("last copy");
        }
    }

    const Set &completedSet;
    const SetTable table;
};

} // namespace

void addTaiwanSetPatterns(WinningHand &hand, const Set &completedSet) { TaiwanSetCounter(hand, completedSet).count(); }
