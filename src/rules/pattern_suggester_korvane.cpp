// The pattern suggestions of this game's own variant.
#include "rules/pattern_suggester.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

using AltDebug::Debug;

// Adds all scoring patterns that the hand has or can still reach, with their completeness in percent. The functions whose names
// end in "Score" rate the sets for a pattern: 10 for each that the hand has, 1 for each that lacks one tile. If several rules
// suggest the same pattern, the first one counts, so their order matters.
void PatternSuggester::suggestKorvane() {
    if (isConcealed_ && canBeThirteenOrphans()) {
        add("thirteen orphans", completenessByTiles(orphanKinds_));
    } else {
        addIf(isConcealed_, "concealed hand", 50);
        addIf(ponsAndKans_ == 0 && canBeAllRuns(), "all runs", 100);
    }
    suggestAllSimples();
    suggestHonourTriplets("prevailing wind triplet", "seat wind triplet", "dragon triplet", 80);
    const int melds = static_cast<int>(seat_.shown.size());
    addIf(melds >= 3, "all sets claimed", 20 * melds + 20); // 80 or 100 %
    suggestIdenticalRuns();
    addIfBegun("all types", allTypesCompleteness());
    suggestKans({"four kans", "three kans", "two kans"});
    addIfBegun("mixed straight", completenessOfThree(mixedStraightScore(runs_)));
    suggestPairsAndTripletsKorvane();
    const int concealedTriplets = tripletKinds_ - ponsAndKans_; // without those on the table
    const auto canHaveConcealedTriplets = [=, this](int count) {
        return concealedTriplets == count || (concealedTriplets == count - 1 && pairKinds_ > 0); // a pair can become a triplet
    };
    addIf(canHaveConcealedTriplets(4), "four concealed triplets", 100);
    addIf(canHaveConcealedTriplets(3), "three concealed triplets", 100);
    suggestWinds();
    suggestDragons();
    suggestOneSuitKorvane();
    addIfBegun("same run in three suits", completenessOfThree(sameRunScore(runs_)));
    addIfBegun("same triplet in three suits", completenessOfThree(sameTripletScore()));
    addIfBegun("straight", completenessOfThree(steppedRunsScore(runs_, 3)));
    suggestOutsideHands();
    const FivesResult fives = countSetsWithFives();
    const bool hasEnoughFives = fives.possibleSets >= 4;
    addIf(hasEnoughFives && fives.score > 3, "five in every set", completenessOfFour(fives.score));
    const int fourTripletsScore = consecutiveTripletsScore(4);
    addIf(countStartedSets(fourTripletsScore) == 4, "four consecutive triplets", completenessOfFour(fourTripletsScore));
    addIfBegun("three consecutive triplets", completenessOfThree(consecutiveTripletsScore(3)));
    suggestAllGreen();
}

// Suggests hands of four triplets and a pair, or of seven pairs, which must be concealed. The completeness, in percent, is a rough
// estimate: with more than four pairs and triplets, "all triplets" gets 100, even if most of them are still pairs.
void PatternSuggester::suggestPairsAndTripletsKorvane() {
    const int groups = pairKinds_ + tripletKinds_; // a triplet is not counted as a pair
    if (chis_ != 0 || groups < 4) // chis are runs on the table
        return;
    if (groups == 4) {
        constexpr int kCompletenessByTriplets[] = {60, 80, 90, 100, 100};
        add("all triplets", kCompletenessByTriplets[tripletKinds_]);
    } else if (!isConcealed_) {
        add("all triplets", 100);
    } else if (pairKinds_ == 6) {
        add("seven pairs", 100);
    } else {
        add("seven pairs", 80);
        add("all triplets", 100);
    }
    // Terminals are ones and nines. Their pairs include triplets here.
    addIf(terminalPairs_ + honourPairs_ > 3, "only terminals and honours", 100);
    addIf(terminalPairs_ > 3, "only terminals", 100);
    addIf(honourPairs_ > 3, "only honours", 100);
}

// Suggests patterns that allow only one suit, or one suit and honours (half flush), if at least nine tiles of the hand fit.
void PatternSuggester::suggestOneSuitKorvane() {
    const int suit = longestSuit(), tiles = seat_.tileCount[suit];
    if (tiles > 8) {
        addIf(areMeldsOfSuit(suit), "full flush", completenessByTiles(tiles));
        suggestBigWheels(suit); // 22334455667788
        if (isConcealed_)
            suggestNineGates(suit); // 1112345678999 and one more tile
    }
    suggestLimitedSuits("half flush", tiles + seat_.tileCount[kHonours], 9);
}

// Suggests a pair of each rank from 2 to 8, if the hand has at least nine of these tiles and can still get the others.
void PatternSuggester::suggestBigWheels(int suit) {
    int fittingTiles = 0;
    bool isPossible = seat_.shown.empty();
    for (int kind = 9 * suit + 1; kind < 9 * suit + 8; ++kind) {
        fittingTiles += std::min(2, held(kind));
        isPossible &= canHold(kind, 2);
    }
    addIf(isPossible && fittingTiles > 8, "big wheels", completenessByTiles(fittingTiles));
    Debug::Log("carwheel", fittingTiles);
}

// Suggests 1112345678999 and any other tile of the suit, if the hand has at least nine of these tiles and can get the others.
void PatternSuggester::suggestNineGates(int suit) {
    int fittingTiles = 0;
    bool isPossible = true;
    for (int column = 0; column < 9; ++column) {
        const int kind = 9 * suit + column, needed = column == 0 || column == 8 ? 3 : 1;
        fittingTiles += std::min(needed, held(kind));
        isPossible &= canHold(kind, needed);
    }
    addIf(isPossible && fittingTiles > 8, "nine gates", completenessByTiles(fittingTiles));
    Debug::Log("ninegate", fittingTiles);
}

// Suggests a hand of purely green tiles, if it has at least nine: 2, 3, 4, 6 and 8 of bamboo and the green dragon.
void PatternSuggester::suggestAllGreen() {
    constexpr int kGreenKinds[] = {10, 11, 12, 14, 16, 32};
    constexpr int kGreenRunStart = 10; // 234 is the only green run
    const auto isGreen = [&](int kind) { return std::ranges::find(kGreenKinds, kind) != std::end(kGreenKinds); };
    int greenTiles = 0;
    for (const Set &meld : seat_.shown) {
        const int kind = meld.start.type();
        if (meld.type == Meld::Chi ? kind == kGreenRunStart : isGreen(kind))
            greenTiles += 3;
    }
    for (const int kind : kGreenKinds)
        greenTiles += held(kind);
    Debug::Log("Player.greenCount:", greenTiles);
    addIf(greenTiles > 8, "all green", completenessByTiles(greenTiles));
}
