// Statistics of a seat over one match. The table updates them when a seat wins.
#pragma once

#include <cstdint>
#include <vector>

struct Stat {
    std::int32_t Advice01Used = 0, Advice02Used = 0;
    std::int32_t Ron = 0, Tsumo = 0, Lose = 0; // wins on a discard, wins by self-draw, discards that others won on
    std::vector<std::int32_t> fanRecord; // the total fan of each win
    std::vector<std::int32_t> patternRecord; // the pattern ids of all wins

    void init() { *this = {}; }
};
