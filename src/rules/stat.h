// A seat's tallies over one match, filled by the table at each win.
#pragma once

#include <cstdint>
#include <vector>

struct Stat {
    std::int32_t Advice01Used = 0, Advice02Used = 0;
    std::int32_t Ron = 0, Tsumo = 0, Lose = 0;
    std::vector<std::int32_t> fanRecord; // total fan of each win
    std::vector<std::int32_t> patternRecord; // ids of the patterns of each win

    void init() { *this = {}; }
};
