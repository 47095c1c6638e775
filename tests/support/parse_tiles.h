// Tiles for tests, written in the common notation: "123m55z".
#pragma once

#include "rules/tile.h"
#include "rules/tile_notation.h"

#include <algorithm>
#include <set>
#include <stdexcept>
#include <string>

// Returns these tiles. Throws if they cannot all exist, such as five copies of a kind: a test with fewer tiles than it says could
// pass by mistake. `copiesUsed` counts the copies of each kind, so that several texts can take their tiles from the same wall.
inline std::vector<Tile> parseTiles(std::string_view text, std::array<int, 34> &copiesUsed) {
    std::vector<int> values;
    parseTenhou(text, values, copiesUsed);
    const auto tileCount = static_cast<std::size_t>(std::ranges::count_if(text, [](char letter) { return letter >= '0' && letter <= '9'; }));
    if (std::set(values.begin(), values.end()).size() != tileCount)
        throw std::invalid_argument("these tiles cannot exist together: " + std::string(text));
    return {values.begin(), values.end()};
}
inline std::vector<Tile> parseTiles(std::string_view text) {
    std::array<int, 34> copiesUsed{};
    return parseTiles(text, copiesUsed);
}
