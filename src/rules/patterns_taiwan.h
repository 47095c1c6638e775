// The larger Taiwanese variant is counted in two files: the hand as a whole, and the patterns that depend on which
// set the winning tile completed.
#pragma once

#include "rules/patterns_counter.h"

class TaiwanPatterns : protected PatternCounter<MJ_TYPE::TAIWAN> {
protected:
    using PatternCounter::PatternCounter;

    // A hand that is concealed by its nature scores a plain self-draw, unless a rarer draw has replaced that.
    void undoConcealedSelfDraw();
};

// Adds the patterns of the hand with `completed` as the set that the winning tile completed.
void count_taiwan_sets(WinningHand &hand, const Set &completed);
