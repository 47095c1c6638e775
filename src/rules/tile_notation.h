// Tiles as players write them: digits, then their suit: m, s, p, z for honours, f for flowers. "123m55z"
#pragma once

#include <array>
#include <string_view>
#include <vector>

// Appends the tiles' values. `used` counts the copies of each kind that were given out before; a fifth one ends it.
void parseTenhou(std::string_view text, std::vector<int> &output, std::array<int, 34> &used);
