// The Zung Jung variant: 14 tiles, no flowers.
#include "rules/patterns_counter.h"

namespace {

class ZungJungCounter : PatternCounter<MJ_TYPE::ZUNGJUNG> {
public:
    explicit ZungJungCounter(WinningHand &winningHand) : PatternCounter(winningHand) {}

    void count() {
        addSituationPatterns();
        addHonourTriplets();
        if (shape.runs == 4)
            add("all runs");
        if (shape.triplets == 4)
            add("all triplets");
        addSuitPatterns();
        if (!addTerminalPatterns() && shape.onlySimples())
            add("all simples");
        if (shape.sets == 5)
            addWindAndDragonPatterns();
        addSpecialHands();
        addKanPatterns();

        // From here on, a triplet that was completed by a discard is no longer concealed.
        CompletedSetCandidates(hand).selectLast();
        if (shape.sets <= 5) {
            const SetTable table(hand);
            addTripletPatterns(table);
            addRunPatterns(table);
        }
        if (hand.pattern.empty())
            add("no pattern");
    }

private:
    // Adds the patterns for how the seat got the winning tile.
    void addSituationPatterns() {
        if (hand.first_discard) { // won before the seat's first discard
            if (hand.position == 0)
                add("heavenly hand");
            else if (!hand.self_pick)
                add("earthly hand");
        }
        if (hand.self_pick) {
            addIf(hand.last_tile, "last tile draw");
            addIf(hand.from_deck_back > 0, "win on kan replacement"); // these tiles come from the back of the wall
        } else if (hand.robbingKan) {
            add("robbing a kan");
        } else {
            addIf(hand.last_tile, "last tile claim");
        }
        addIf(hand.menzen, "concealed hand");
    }

    void addHonourTriplets() {
        for (const Set &set : hand.sets())
            if (isTriplet(set))
                addIf(set.start.type() == seatWind() || isDragon(set.start.type()), "seat wind or dragon triplet");
    }

    void addSuitPatterns() {
        if (shape.isOneSuit()) {
            add("full flush");
            if (hand.menzen && !has("heavenly hand") && hasNineGates(hand, hand.winning_tile.rank())) {
                add("nine gates");
                remove({"full flush", "concealed hand"});
            }
        }
        addIf(shape.isOneSuitWithHonours(), "half flush");
        addIf(shape.onlyHonours(), "only honours");
    }

    // "Big" patterns consist of triplets, "little" ones have a pair in place of one of them.
    void addWindAndDragonPatterns() {
        if (shape.winds == 4) {
            isWind(shape.eye) ? add("little four winds") : add("big four winds");
            remove("seat wind or dragon triplet");
        } else if (shape.winds == 3) {
            isWind(shape.eye) ? add("little three winds") : add("big three winds");
        }
        if (shape.dragons == 3)
            isDragon(shape.eye) ? add("little three dragons") : add("big three dragons");
    }

    // Special hands have more sets than an ordinary one: pairs, or single tiles.
    void addSpecialHands() {
        if (shape.sets == 7) {
            add("seven pairs");
            remove("concealed hand");
        } else if (shape.sets == 13) {
            add("thirteen orphans");
            remove({"concealed hand", "only terminals and honours"});
        }
    }

    void addKanPatterns() {
        addIf(shape.kans == 1, "one kan");
        addIf(shape.kans == 2, "two kans");
        addIf(shape.kans == 3, "three kans");
        if (shape.kans == 4) {
            add("four kans");
            remove("all triplets");
        }
    }

    void addTripletPatterns(const SetTable &table) {
        const int concealed = table.concealedPons + shape.concealedKans;
        addIf(concealed == 4, "four concealed triplets");
        addIf(concealed == 3, "three concealed triplets");
        addIf(concealed == 2, "two concealed triplets");

        // The tiles of this rank in pairs and triplets: 8 are two triplets and a pair, 9 are three triplets.
        for (int rank = 1; rank <= 9; ++rank) {
            addIf(table.groupsOfRank(rank) == 8, "same triplet in two suits and pair");
            addIf(table.groupsOfRank(rank) == 9, "same triplet in three suits");
        }

        addIf(table.consecutiveTriplets() == 4, "four consecutive triplets");
        addIf(table.consecutiveTriplets() == 3, "three consecutive triplets");
    }

    void addRunPatterns(const SetTable &table) {
        const auto identical = table.identicalRuns();
        addIf(identical.threeTimes, "three identical runs");
        addIf(identical.fourTimes, "four identical runs");
        addIf(identical.twice == 2, "twice two identical runs");
        addIf(identical.twice == 1, "two identical runs");
        addIf(table.hasStraight(), "straight");
        for (int rank = 1; rank <= 7; ++rank)
            addIf(table.hasRunInEverySuit(rank), "same run in three suits");
    }
};

} // namespace

void count_fan_zungjung(WinningHand &hand) { ZungJungCounter(hand).count(); }
