// The Cantonese variant: 14 tiles and flowers. Seven flowers win, whatever the rest of the hand is.
#include "rules/patterns_counter.h"

namespace {

class CantonCounter : PatternCounter<MJ_TYPE::CANTON> {
public:
    explicit CantonCounter(WinningHand &winningHand) : PatternCounter(winningHand) {}

    void count() {
        if (shape.sets < 5) // a win with flowers has no sets
            return addSevenOrEightFlowers();
        addSituationPatterns();
        addFlowerPatterns();
        addHonourTriplets("prevailing wind triplet", "seat wind triplet", "dragon triplet");
        if (shape.runs == 4)
            add("all runs");
        if (shape.triplets == 4)
            addAllTripletsPatterns();
        addSuitPatterns();
        if (shape.sets == 5)
            addWindAndDragonPatterns();
        if (shape.sets > 5)
            add("thirteen orphans");
    }

private:
    void addSevenOrEightFlowers() {
        addIf(hand.flowers.size() == 8, "eight flowers");
        addIf(hand.flowers.size() == 7, "seven flowers");
    }

    // Adds the patterns for how the seat got the winning tile.
    void addSituationPatterns() {
        if (hand.first_discard) { // won before the seat's first discard
            hand.position == 0 ? add("heavenly hand") : add("earthly hand");
        } else if (hand.self_pick) {
            add("self-draw");
            addIf(hand.last_tile, "last tile draw");
        } else if (hand.robbingKan) {
            add("robbing a kan");
        }

        // Replacement tiles for kans (four of a kind) come from the back of the wall.
        if (hand.from_deck_back == 1) {
            add("win on kan replacement");
        } else if (hand.from_deck_back > 1) {
            add("win on second kan replacement");
            remove("self-draw");
        }
    }

    void addFlowerPatterns() {
        if (hand.flowers.empty())
            return add("no flowers");
        if (hand.flowers.size() >= 7)
            return addSevenOrEightFlowers();
        if (const int seatFlowers = countSeatFlowers(hand))
            add("seat flower", seatFlowers);
        addIf(hasFlowerSet(hand), "flower set");
    }

    // Patterns of a hand with four triplets. Each removes those that it includes.
    void addAllTripletsPatterns() {
        if (shape.onlyHonours()) {
            add("only honours");
        } else if (shape.everySetHasTerminal()) {
            add("only terminals");
        } else {
            addIf(shape.everySetHasTerminalOrHonour(), "only terminals and honours");
            add("all triplets");
        }
        if (hand.menzen && hand.self_pick) { // a concealed hand
            add("four concealed triplets");
            remove({"all triplets", "self-draw"});
        }
        if (shape.kans == 4) {
            add("four kans");
            remove("all triplets");
        }
    }

    void addSuitPatterns() {
        if (shape.isOneSuit()) {
            add("full flush");
            if (hand.menzen && hasNineGates(hand, hand.self_pick ? 0 : hand.winning_tile.rank())) {
                add("nine gates");
                remove("full flush");
            }
        } else if (shape.isOneSuitWithHonours()) {
            add("half flush");
        }
    }

    // "Big" patterns consist of triplets, "little" ones have a pair in place of one of them.
    void addWindAndDragonPatterns() {
        if (shape.winds == 4) {
            isWind(shape.eye) ? add("little four winds") : add("big four winds");
            remove({"all triplets", "prevailing wind triplet", "seat wind triplet"});
        }
        if (shape.dragons == 3) {
            isDragon(shape.eye) ? add("little three dragons") : add("big three dragons");
            remove("dragon triplet");
        }
    }
};

} // namespace

void count_fan_canton(WinningHand &hand) { CantonCounter(hand).count(); }
