// Creates match records in which a round was won with a chosen hand, for tests of what shows or ranks hands.
#pragma once

#include "rules/deck.h"
#include "table/engine/protocol.h"
#include "table/record/battle_data_info.h"
#include "tests/support/parse_tiles.h"

#include <algorithm>

// A winning hand in the variant Korvane, and its value.
struct ExampleHand {
    const char *tiles;
    int fan = 0; // if the test needs it
};
inline constexpr ExampleHand k4FanHand{"345m567p234s88s345s", 4}, k7FanHand{"123m456p789s22s123p", 7}, k11FanHand{"123456789m11p123p", 11}, k30FanHand{"1122334455667m7m", 30};
inline constexpr char kTaiwaneseHand[] = "678p1122334455667m7m"; // wins in TAIWAN and TW16, where a hand has 16 tiles and the winning one

// Returns a match in which the player is the first dealer and wins in the second go-around by drawing the last of these tiles. The game
// server accepts the record, because the round can be replayed: the wall contains the tiles in the order in which they are dealt and drawn.
inline BattleDataInfo createWonMatch(std::string_view tiles, const std::string &playerId, MJ_TYPE variant = MJ_TYPE::Korvane) {
    Rule rule;
    Deck deck(rule);
    deck.setDeckType(variant);
    std::vector<int> wall;
    for (const Tile &tile : parseTiles(tiles))
        wall.push_back(tile.value);
    const int winningTile = wall.back();
    wall.pop_back();
    for (int tile = 0; tile < deck.MAX_numtile; ++tile)
        if (tile != winningTile && std::ranges::find(wall, tile) == wall.end())
            wall.push_back(tile);
    // The wall starts with the four hands, the dealer's first. In the first go-around, each seat discards the tile that it draws. For the
    // dealer, that is a dragon, which the hand does not need.
    const int handSize = deck.MAX_hand - 1, firstDraw = 4 * handSize;
    constexpr int kDragon = 135;
    wall.erase(std::ranges::find(wall, kDragon));
    wall.insert(wall.begin() + firstDraw, kDragon);
    wall.insert(wall.begin() + firstDraw + 4, winningTile);

    BattleDataInfo match;
    match.mjType = variant;
    match.players.resize(4);
    match.players[0].PlayerId = std::stoi(playerId);
    match.lastGame.ordering.assign(wall.begin(), wall.end());
    for (int turn = 1; turn <= 4; ++turn) {
        const int drawnTile = handSize; // its index, behind the other tiles of the hand
        constexpr int kPass = 10;       // the answer of a seat that does not claim the discard
        match.lastGame.playerActions.emplace_back(messageText(networkHeader::DISCARD, drawnTile, turn));
        match.lastGame.playerActions.emplace_back(messageText(networkHeader::ACTION, kPass, kPass, kPass, kPass, turn));
    }
    constexpr int kWinByHand = 0, kWinningTurn = 5; // a seat could also win by its flowers
    match.lastGame.playerActions.emplace_back(messageText(networkHeader::SELF_ACTION, ACTION::AGARI, kWinByHand, kWinningTurn));
    return match;
}
