// A match whose first hand is won as the test likes, for everything that shows or ranks hands.
#pragma once

#include "rules/deck.h"
#include "rules/tile_notation.h"
#include "table/engine/protocol.h"
#include "table/record/battle_data_info.h"

#include <algorithm>

// Tiles of the house variant, with what a win with them is worth.
struct KnownHand {
    const char *tiles;
    int fan;
};
inline constexpr KnownHand kFour{"345m567p234s88s345s", 4}, kSeven{"123m456p789s22s123p", 7}, kEleven{"123456789m11p123p", 11}, kThirty{"1122334455667m7m", 30};

// The player was the first dealer and has drawn the last one of these tiles. The wall is arranged for it: nobody can tell that
// from luck.
inline BattleDataInfo matchWonWith(std::string_view tiles, const std::string &playerId, MJ_TYPE variant = MJ_TYPE::Korvane) {
    Rule rule;
    Deck deck(rule);
    deck.setDeckType(variant);
    std::array<int, 34> used{};
    std::vector<int> wall;
    parseTenhou(tiles, wall, used);
    const int last = wall.back();
    wall.pop_back();
    for (int tile = 0; tile < deck.MAX_numtile; ++tile)
        if (tile != last && std::ranges::find(wall, tile) == wall.end())
            wall.push_back(tile);
    const int block = deck.MAX_hand - 1, highest = 135;
    wall.erase(std::ranges::find(wall, highest));
    wall.insert(wall.begin() + 4 * block, highest); // the dealer's first discard, before each of the others discards what he draws
    wall.insert(wall.begin() + 4 * block + 4, last);

    BattleDataInfo match;
    match.mjType = variant;
    match.players.resize(4);
    match.players[0].PlayerId = std::stoi(playerId);
    match.lastGame.ordering.assign(wall.begin(), wall.end());
    for (int turn = 1; turn <= 4; ++turn) {
        match.lastGame.playerActions.emplace_back(messageText(networkHeader::DISCARD, block, turn));
        match.lastGame.playerActions.emplace_back("3::10#10#10#10#" + std::to_string(turn));
    }
    match.lastGame.playerActions.emplace_back(messageText(networkHeader::SELF_ACTION, ACTION::AGARI, 0, 5));
    return match;
}
