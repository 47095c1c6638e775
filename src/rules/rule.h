// What the variants do differently. One Rule belongs to a table and is handed to its wall and seats.
#pragma once

#include "rules/tile.h"

#include <array>

struct Rule {
    Rule() = default;
    explicit Rule(MJ_TYPE type) { init(type); }
    // A type that cannot be played is recorded and changes nothing else.
    void init(MJ_TYPE type);

    MJ_TYPE mj_type = MJ_TYPE::Korvane;
    int fanNeed = 1; // minimum fan of a win
    std::array<int, 3> winEffectFan{8, 16, 32}; // from which fan on a win is celebrated at level 0, 1, 2
    bool sevenPairs = true;
    bool sevenPairsWithSamePair = true; // four tiles of one kind are two pairs

    // The doubling scale: 1, 2, 4, 8, then half steps.
    static int calc_point(int fan);
    // What a fan total is worth; nothing below the minimum.
    int fanToScore(int fan) const;
};
