// Shared by the two pattern counters of the larger Taiwanese variant. The first one looks at the hand as a whole, the second
// one adds the patterns that depend on which set the winning tile completed.
#pragma once

#include "rules/patterns_counter.h"

class TaiwanPatterns : protected PatternCounter<MJ_TYPE::TAIWAN> {
protected:
    using PatternCounter::PatternCounter;

    // Replaces "concealed self-draw" by "self-draw", for patterns that are always concealed. A self-draw that another pattern
    // includes is not added again.
    void replaceConcealedSelfDraw();
};

// Adds the patterns that the hand has if the winning tile completed this set.
void addTaiwanSetPatterns(WinningHand &hand, const Set &completedSet);
