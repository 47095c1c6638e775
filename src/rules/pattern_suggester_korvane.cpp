// The pattern hint's rules of the house variant, in the order in which their patterns are looked for.
#include "rules/pattern_suggester.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

using AltDebug::Debug;

void PatternSuggester::korvane() {
    if (concealed_ && orphansOpen()) {
        add("十三么", ofTiles(orphansHeld_));
    } else {
        if (concealed_)
            add("門前清", 50);
        if (ponsAndKans_ == 0 && allRuns())
            add("平糊", 100);
    }
    allSimples();
    valueHonours("圈風牌", "門風牌", "三元牌", 80);
    if (const int melds = static_cast<int>(seat_.shown.size()); melds >= 3)
        add("全求", 20 * melds + 20);
    identicalRuns({"四海一家", "一色三同順", "兩般高", "一般高"});
    if (int completeness; fiveGroups(completeness))
        add("五門齊", completeness);
    kans({"十八羅漢", "三槓", "兩槓"}, 4);
    addIf("花龍", mixedStraight(runs_));
    pairsAndTripletsKorvane();
    const int hidden = tripletKinds_ - ponsAndKans_;
    if (hidden == 4 || (hidden == 3 && pairKinds_ > 0))
        add("四暗刻", 100);
    if (hidden == 3 || (hidden == 2 && pairKinds_ > 0))
        add("三暗刻", 100);
    winds();
    dragons();
    oneSuitKorvane();
    addIf("三色同順", sameRun(runs_));
    addIf("三色同刻", threePart(sameTriplet()));
    addIf("清龍", pureStraight(runs_));
    outside();
    int free;
    if (const int score = fives(free); free > 3 && score > 3)
        add("龍吐珠", fourPart(score));
    switch (tripletsInARow(4)) {
    case 4: add("四連刻", 60); break;
    case 13: add("四連刻", 70); break;
    case 22: add("四連刻", 80); break;
    case 31: add("四連刻", 90); break;
    case 40: add("四連刻", 100); break;
    }
    addIf("三連刻", threePart(tripletsInARow(3)));
    allGreen();
}

void PatternSuggester::pairsAndTripletsKorvane() {
    const int groups = pairKinds_ + tripletKinds_;
    if (chis_ != 0 || groups < 4)
        return;
    if (groups == 4) {
        constexpr int kByTriplets[] = {60, 80, 90, 100, 100};
        add("對對糊", kByTriplets[tripletKinds_]);
    } else if (!concealed_) {
        add("對對糊", 100);
    } else if (pairKinds_ == 6) {
        add("七對子", 100);
    } else {
        add("七對子", 80);
        add("對對糊", 100);
    }
    if (terminalWeight_ + honourWeight_ > 3)
        add("混么九", 100);
    if (terminalWeight_ > 3)
        add("清么九", 100);
    if (honourWeight_ > 3)
        add("字一色", 100);
}

void PatternSuggester::oneSuitKorvane() {
    int tiles;
    const int suit = longestSuit(tiles);
    if (tiles > 8) {
        if (shownInSuit(suit))
            add("清一色", ofTiles(tiles));
        wheelAndGates(suit);
    }
    mixedSuit("混一色", tiles + seat_.tileCount[kHonours], 9);
}

void PatternSuggester::wheelAndGates(int suit) {
    int wheel = 0, gates = 0;
    bool wheelOpen = true, gatesOpen = concealed_;
    for (int column = 0; column < 9; ++column) {
        const bool end = column == 0 || column == 8;
        const int need = end ? 3 : 1;
        gates += std::min(need, copies(suit, column));
        gatesOpen &= reachable(9 * suit + column, need);
        if (end)
            continue;
        wheel += std::min(2, copies(suit, column));
        wheelOpen &= reachable(9 * suit + column, 2);
    }
    if (wheelOpen && wheel > 8 && seat_.shown.empty())
        add("大車輪", ofTiles(wheel));
    Debug::Log("carwheel", wheel);
    if (gatesOpen && gates > 8)
        add("九子連環", ofTiles(gates));
    if (concealed_)
        Debug::Log("ninegate", gates);
}

void PatternSuggester::allGreen() {
    constexpr int kGreen[] = {10, 11, 12, 14, 16, 32};
    const auto isGreen = [&](int kind) { return std::ranges::find(kGreen, kind) != std::end(kGreen); };
    int green = 0;
    for (const Set &meld : seat_.shown)
        green += (meld.type == Meld::Chi ? meld.start.type() == kGreen[0] : isGreen(meld.start.type())) ? 3 : 0;
    for (const int kind : kGreen)
        green += seat_.c[kind];
    Debug::Log("Player.greenCount:", green);
    if (green > 8)
        add("綠一色", ofTiles(green));
}
