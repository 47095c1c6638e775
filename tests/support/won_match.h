// Creates match records in which a round was won with a chosen hand, for tests of what shows or ranks hands.
#pragma once

#include "rules/deck.h"
#include "rules/tile_notation.h"
#include "table/engine/protocol.h"
#include "table/record/battle_data_info.h"

#include <algorithm>

// A winning hand in the variant Korvane, and its value.
struct ExampleHand {
    const char *tiles;
    int fan;
};
inline constexpr ExampleHand k4FanHand{"345m567p234s88s345s", 4}, k7FanHand{"123m456p789s22s123p", 7}, k11FanHand{"123456789m11p123p", 11}, k30FanHand{"1122334455667m7m", 30};

// Returns a match in which the player, as the first dealer, draws the last of these tiles in the second go-around and wins. The
// wall is arranged so that the server finds the record valid when it replays the round.
inline BattleDataInfo createWonMatch(std::string_view tiles, const std::string &playerId, MJ_TYPE variant = MJ_TYPE::Korvane) {
    Rule rule;
    Deck deck(rule);
    deck.setDeckType(variant);
    std::array<int, 34> copiesUsed{};
    std::vector<int> wall;
    parseTenhou(tiles, wall, copiesUsed);
    const int winningTile = wall.back();
    wall.pop_back();
    for (int tile = 0; tile < deck.MAX_numtile; ++tile)
        if (tile != winningTile && std::ranges::find(wall, tile) == wall.end())
            wall.push_back(tile);
    // The dealer first draws and discards a tile that is not part of the hand. Then each of the others discards the tile just drawn.
    const int handSize = deck.MAX_hand - 1, firstDiscard = 135;
    wall.erase(std::ranges::find(wall, firstDiscard));
    wall.insert(wall.begin() + 4 * handSize, firstDiscard);
    wall.insert(wall.begin() + 4 * handSize + 4, winningTile);

    BattleDataInfo match;
    match.mjType = variant;
    match.players.resize(4);
    match.players[0].PlayerId = std::stoi(playerId);
    match.lastGame.ordering.assign(wall.begin(), wall.end());
    for (int turn = 1; turn <= 4; ++turn) {
        match.lastGame.playerActions.emplace_back(messageText(networkHeader::DISCARD, handSize, turn));
        match.lastGame.playerActions.emplace_back("3::10#10#10#10#" + std::to_string(turn)); // all four pass
    }
    constexpr int kWinsWithFlowers = 0, kWinningTurn = 5;
    match.lastGame.playerActions.emplace_back(messageText(networkHeader::SELF_ACTION, ACTION::AGARI, kWinsWithFlowers, kWinningTurn));
    return match;
}
