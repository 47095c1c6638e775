// The smaller Taiwanese variant: 17 tiles and flowers. A seat with all eight flowers wins, whatever the rest of its hand is.
// So does a seat with seven when another seat holds the eighth.
#include "rules/patterns_counter.h"

namespace {

class Taiwan16Counter : PatternCounter<MJ_TYPE::TW16> {
public:
    explicit Taiwan16Counter(WinningHand &winningHand) : PatternCounter(winningHand) {}

    void count() {
        if (shape.sets < 6) { // a win with flowers has no sets
            addIf(hand.flowers.size() == 8, "eight flowers");
            addIf(hand.flowers.size() == 7, "seven flowers rob the eighth");
            return addDealerPattern(true);
        }
        addSituationPatterns();
        addFlowerPatterns();
        addHonourTriplets("wind triplet", "wind triplet", "dragon triplet");
        if (hand.flowers.empty() && shape.honours() == 0 && shape.runs == 5 && !hand.self_pick)
            add("all runs");
        if (shape.triplets == 5)
            add("all triplets");
        addSuitPatterns();
        if (shape.sets == 6)
            addWindAndDragonPatterns();
        if (shape.concealedKans == 0 && hand.shown_hand.size() == 5 && !hand.self_pick)
            add("all sets claimed");
        addCompletedSetPatterns();
        addDealerPattern(!hand.first_discard);
        if (hand.reached)
            addReadyPatterns();
        if (hand.pattern.empty())
            add("no pattern");
    }

private:
    // Adds the patterns for how the seat got the winning tile.
    void addSituationPatterns() {
        if (hand.first_discard) // won before the seat's first discard
            return hand.position == 0 ? add("heavenly hand") : hand.self_pick ? add("earthly hand") : add("human hand");
        if (hand.self_pick)
            hand.last_tile ? add("last tile draw") : add("self-draw");
        else
            addIf(hand.last_tile, "last tile claim");
        addIf(hand.robbingKan, "robbing a kan");
        if (hand.menzen && hand.self_pick) {
            add("concealed self-draw");
            remove("self-draw");
        } else {
            addIf(hand.menzen, "concealed hand");
        }
        addIf(hand.from_deck_back + hand.from_deck_back_flower > 0, "win on replacement"); // for a kan or a flower
    }

    void addFlowerPatterns() {
        if (hand.flowers.size() == 8)
            return add("eight flowers");
        if (const int fan = countSeatFlowers(hand) + hasFlowerSet(hand))
            add("flowers", fan);
    }

    void addSuitPatterns() {
        addIf(shape.isOneSuit(), "full flush");
        addIf(shape.isOneSuitWithHonours(), "half flush");
        addIf(shape.onlyHonours(), "only honours");
    }

    // "Big" patterns consist of triplets, "little" ones have a pair in place of one of them.
    void addWindAndDragonPatterns() {
        if (shape.winds == 4) {
            if (isWind(shape.eye)) {
                add("little four winds");
            } else {
                add("big four winds");
                remove("wind triplet");
            }
        }
        if (shape.dragons == 3) {
            isDragon(shape.eye) ? add("little three dragons") : add("big three dragons");
            remove("dragon triplet");
        }
    }

    // Adds the patterns that depend on which set the winning tile completed.
    void addCompletedSetPatterns() {
        CompletedSetCandidates candidates(hand);
        if (candidates.empty())
            return;
        const Set &completedSet = candidates.selectLast();
        if (shape.sets == 6)
            addConcealedTriplets(SetTable(hand).concealedPons);
        if (has("heavenly hand"))
            return;
        // "All runs" requires a hand that waited for both ends of a run.
        const std::size_t waitCount = hand.real_ready_hand.size();
        if (waitCount == 1) {
            add("single wait");
            remove("all runs");
        } else if (waitCount > 1 && (completedSet.type == Meld::Eye || isNarrowWait(completedSet, hand.winning_tile))) {
            remove("all runs");
        }
    }

    void addConcealedTriplets(int count) {
        addIf(count == 5, "five concealed triplets");
        addIf(count == 4, "four concealed triplets");
        addIf(count == 3, "three concealed triplets");
    }

    // The pattern scores more for each time that the dealer has stayed dealer.
    void addDealerPattern(bool scoresWithoutRepeats) {
        if (!isDealerInvolved(hand))
            return;
        if (hand.numDealer > 0)
            add("dealer", 2 * hand.numDealer + 1);
        else if (scoresWithoutRepeats)
            add("dealer");
    }

    void addReadyPatterns() {
        if (hand.double_reach) {
            add("ready on first discard");
            remove("concealed hand");
        } else {
            add("ready hand");
        }
    }
};

} // namespace

void count_fan_taiwan16(WinningHand &hand) { Taiwan16Counter(hand).count(); }
