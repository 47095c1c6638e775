// The pattern suggestions of this game's own variant.
#include "rules/pattern_suggester.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

using AltDebug::Debug;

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
    addIf(melds >= 3, "all sets claimed", 20 * melds + 20);
    suggestIdenticalRuns();
    addIfBegun("all types", allTypesCompleteness());
    suggestKans({"four kans", "three kans", "two kans"});
    addIfBegun("mixed straight", completenessOfThree(mixedStraightScore(runs_)));
    suggestPairsAndTripletsKorvane();
    const int concealedTriplets = tripletKinds_ - ponsAndKans_;
    const auto canHaveConcealedTriplets = [=, this](int count) {
        return concealedTriplets == count || (concealedTriplets == count - 1 && pairKinds_ > 0);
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
    addIf(fives.freeTiles > 3 && fives.score > 3, "five in every set", completenessOfFour(fives.score));
    const int fourTripletsScore = consecutiveTripletsScore(4);
    const bool hasFourSets = fourTripletsScore / 10 + fourTripletsScore % 10 == 4;
    addIf(hasFourSets, "four consecutive triplets", completenessOfFour(fourTripletsScore));
    addIfBegun("three consecutive triplets", completenessOfThree(consecutiveTripletsScore(3)));
    suggestAllGreen();
}

void PatternSuggester::suggestPairsAndTripletsKorvane() {
    const int groups = pairKinds_ + tripletKinds_;
    if (chis_ != 0 || groups < 4)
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
    addIf(terminalPairs_ + honourPairs_ > 3, "only terminals and honours", 100);
    addIf(terminalPairs_ > 3, "only terminals", 100);
    addIf(honourPairs_ > 3, "only honours", 100);
}

void PatternSuggester::suggestOneSuitKorvane() {
    const int suit = longestSuit(), tiles = seat_.tileCount[suit];
    if (tiles > 8) {
        addIf(areMeldsOfSuit(suit), "full flush", completenessByTiles(tiles));
        suggestBigWheels(suit);
        if (isConcealed_)
            suggestNineGates(suit);
    }
    suggestLimitedSuits("half flush", tiles + seat_.tileCount[kHonours], 9);
}

// A pair of each rank from 2 to 8.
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

// 1112345678999 and any other tile of the suit.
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

void PatternSuggester::suggestAllGreen() {
    // 2, 3, 4, 6 and 8 of bamboo and the green dragon. The only green run is 234.
    constexpr int kGreenKinds[] = {10, 11, 12, 14, 16, 32};
    constexpr int kGreenRunStart = 10;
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
