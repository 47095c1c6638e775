// What the variants do differently. One Rule belongs to a table and is handed to its wall and its seats; setting
// the wall's variant loads it anew.
#pragma once

#include "rules/tile.h"

#include <array>

// The switches and numbers of one variant.
struct RuleSwitches {
    int fanNeed = 1; // minimum fan of a win
    std::array<int, 3> winEffectFan{8, 16, 32}; // from which fan on a win is celebrated at level 0, 1, 2
    bool eatchange = true; // after a chi, the tile at the run's other end may be discarded
    bool discardTheSame = false; // after a claim, the claimed kind may be discarded
    bool kanAfterShown = false; // a kan of one's own may follow a claim in the same turn
    bool agariBeDealer = true; // a winning dealer stays dealer
    bool multipleAgari = true; // several seats may win on one discard
    bool sevenPairs = true;
    bool sevenPairsWithSamePair = true; // four tiles of one kind are two pairs
    bool thirteenWinFirst = true; // thirteen orphans win before other claimants
    bool thirteenRobHidden = true; // thirteen orphans may rob a concealed kan
    bool hiddenKanAllClose = false; // others do not see which tiles a concealed kan holds
    int initPoint = 0; // points at the start of a game
};

class Rule : public RuleSwitches {
public:
    Rule() = default;
    explicit Rule(MJ_TYPE type) { init(type); }

    // A type that cannot be played is recorded and changes nothing else.
    void init(MJ_TYPE type);

    MJ_TYPE mj_type = MJ_TYPE::Korvane;
    static constexpr int maxNumDealer = 10; // how often a dealer may stay

    // The doubling scale: 1, 2, 4, 8, then half steps.
    static int calc_point(int fan);
    // What a fan total is worth; nothing below the minimum. `fu` is not used by any variant.
    int fanToScore(int fan, int fu = 0) const;
};
