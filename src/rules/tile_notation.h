// Reads tiles in the common notation, in which digits are followed by their suit: "123m55z". The suits are m (characters),
// s (bamboo), p (dots), z (honours) and f (flowers).
#pragma once

#include <array>
#include <string_view>
#include <vector>

// Appends the values of the tiles to `output`. `used` counts the copies of each kind that are in use already, so that several
// texts can share it. Stops when a text asks for a fifth copy.
void parseTenhou(std::string_view text, std::vector<int> &output, std::array<int, 34> &used);
