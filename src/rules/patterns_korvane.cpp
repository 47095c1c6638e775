// This game's own variant: 14 tiles, no flowers.
#include "rules/patterns_counter.h"

namespace {

// 2, 3, 4, 6 and 8 of bamboo and the green dragon have no other colour than green.
constexpr bool isGreen(int kind) {
    return kind == 10 || kind == 11 || kind == 12 || kind == 14 || kind == 16 || kind == 32;
}

class KorvaneCounter : PatternCounter<MJ_TYPE::Korvane> {
public:
    explicit KorvaneCounter(WinningHand &winningHand) : PatternCounter(winningHand) {}

    void count() {
        addSituationPatterns();
        addHonourTriplets("prevailing wind triplet", "seat wind triplet", "dragon triplet");
        if (shape.runs == 4)
            add("all runs");
        if (shape.triplets == 4)
            add("all triplets");
        addSuitPatterns();
        addAllGreen();
        addRankPatterns();
        if (shape.sets == 5)
            addWindAndDragonPatterns();
        addSpecialHands();
        addKanPatterns();
        if (shape.concealedKans == 0 && hand.shown_hand.size() == 4 && !hand.self_pick)
            add("all sets claimed");

        // From here on, a triplet that was completed by a discard is no longer concealed.
        CompletedSetCandidates(hand).selectLast();
        if (shape.sets <= 5) {
            const SetTable table(hand);
            addTripletPatterns(table);
            addRunPatterns(table);
        }
    }

private:
    // Adds the patterns for how the seat got the winning tile.
    void addSituationPatterns() {
        if (hand.first_discard) // won before the seat's first discard
            return hand.position == 0 ? add("heavenly hand") : hand.self_pick ? add("earthly hand") : add("human hand");
        if (hand.self_pick)
            hand.last_tile ? add("last tile draw") : add("self-draw");
        if (hand.self_pick && hand.from_deck_back >= 1) { // with a replacement tile for a kan
            add("win on kan replacement");
            remove("self-draw");
        }
        if (!hand.self_pick && hand.robbingKan)
            add("robbing a kan");
        if (hand.menzen)
            add("concealed hand");
    }

    void addSuitPatterns() {
        if (shape.isOneSuit()) {
            add("full flush");
            if (hand.menzen)
                addConcealedFlushPatterns();
        } else if (shape.isOneSuitWithHonours()) {
            add("half flush");
        } else if (shape.winds && shape.dragons && shape.hasEverySuit()) {
            add("all types");
        } else if (shape.onlyHonours()) {
            add("only honours");
            remove("all triplets");
        }
    }

    // For a concealed hand of one suit: a pair of each rank from 2 to 8, or 1112345678999 and another tile.
    void addConcealedFlushPatterns() {
        const auto rankCounts = countRanks(hand);
        if (std::all_of(&rankCounts[2], &rankCounts[9], [](int count) { return count >= 2; })) {
            add("big wheels");
            remove({"full flush", "all runs"});
        }
        if (hasNineGates(hand, hand.self_pick ? 0 : hand.winning_tile.rank())) {
            add("nine gates");
            remove({"full flush", "concealed hand"});
        }
    }

    // A hand can only be green if it consists of bamboo and perhaps the green dragon, so it also is a full or half flush.
    void addAllGreen() {
        if (!has("full flush") && !has("half flush"))
            return;
        constexpr int kTwoOfBamboo = 10; // 234 is the only green run
        int greenTiles = 0;
        for (const Tile &tile : hand.tiles)
            greenTiles += isGreen(tile.type());
        for (const Set &set : hand.shown_hand)
            if (set.type == Meld::Chi ? set.start.type() == kTwoOfBamboo : isTriplet(set) && isGreen(set.start.type()))
                greenTiles += 3;
        if (greenTiles == 14) {
            add("all green");
            remove({"full flush", "half flush"});
        }
    }

    void addRankPatterns() {
        if (!addTerminalPatterns() && shape.onlySimples() && !has("big wheels"))
            add("all simples");
        if (shape.setsWithFive == shape.sets) {
            add("five in every set");
            remove("all simples");
        }
    }

    // "Big" patterns consist of triplets, "little" ones have a pair in place of one of them.
    void addWindAndDragonPatterns() {
        if (shape.winds == 4) {
            if (isWind(shape.eye)) {
                add("little four winds");
            } else {
                add("big four winds");
                remove({"all triplets", "prevailing wind triplet", "seat wind triplet"});
            }
        } else if (shape.winds == 3) {
            isWind(shape.eye) ? add("little three winds") : add("big three winds");
        }
        if (shape.dragons == 3) {
            isDragon(shape.eye) ? add("little three dragons") : add("big three dragons");
            remove("dragon triplet");
        }
    }

    // Special hands have more sets than an ordinary one: pairs, or single tiles.
    void addSpecialHands() {
        if (shape.sets == 7 && !has("big wheels")) {
            add("seven pairs");
            remove({"concealed hand", "all types"});
        } else if (shape.sets == 13) {
            add("thirteen orphans");
            remove({"concealed hand", "all types", "only terminals and honours"});
        }
    }

    void addKanPatterns() {
        if (shape.kans == 4) {
            add("four kans");
            remove("all triplets");
        }
        addIf(shape.kans == 3, "three kans");
        addIf(shape.kans == 2, "two kans");
    }

    void addTripletPatterns(const SetTable &table) {
        const int concealed = table.concealedPons + shape.concealedKans;
        if (concealed == 4) {
            add("four concealed triplets");
            remove({"all triplets", "concealed hand"});
        }
        addIf(concealed == 3, "three concealed triplets");

        for (int rank = 1; rank <= 9; ++rank)
            addIf(table.groupsOfRank(rank) == 9, "same triplet in three suits"); // 3 tiles for each

        const int consecutive = table.consecutiveTriplets();
        if (consecutive == 4) {
            add("four consecutive triplets");
            remove("all triplets");
        }
        addIf(consecutive == 3, "three consecutive triplets");
    }

    void addRunPatterns(const SetTable &table) {
        const auto identical = table.identicalRuns();
        addIf(identical.threeTimes, "three identical runs");
        if (identical.fourTimes) {
            add("four identical runs");
            remove("all runs");
        }
        addIf(identical.twice == 1, "two identical runs");
        if (identical.twice == 2 && !has("big wheels")) {
            add("twice two identical runs");
            remove("all runs");
        }
        addIf(table.hasStraight(), "straight");
        addIf(table.hasMixedStraight(), "mixed straight");
        for (int rank = 1; rank <= 7; ++rank)
            addIf(table.hasRunInEverySuit(rank), "same run in three suits");
    }
};

} // namespace

void count_fan_korvane(WinningHand &hand) { KorvaneCounter(hand).count(); }
