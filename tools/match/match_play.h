// Plays whole matches of four computer seats, by the engine alone or with the mirror beside it, and tells about them.
#pragma once

#include "rules/tile.h"

#include <functional>
#include <iosfwd>
#include <optional>
#include <stdexcept>
#include <string_view>

struct MatchOrder {
    MJ_TYPE variant = MJ_TYPE::Korvane;
    int seed = 0;
    std::optional<int> startDealer;
    int level = 1;
    bool mirror = false;
    std::ostream *hands = nullptr; // a line for each hand and one for the match
    std::ostream *log = nullptr;   // the protocol, a message a line
    std::function<void()> beforeStep, afterStep;
};

// A match that cannot go on, loses points, or is seen differently by its two sides.
struct MatchError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Returns the number of hands.
int playMatch(const MatchOrder &order);
