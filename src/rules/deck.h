// Deck: the wall of a table. Seats draw from its front, but take replacements for flowers and kans from its back.
#pragma once

#include "rules/rule.h"
#include "rules/rules_context.h"
#include "rules/tile.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class Deck {
public:
    // Rules and context must live longer than the wall.
    explicit Deck(Rule &rules, RulesContext *context = nullptr);
    // Also loads the rules of the variant into the `rules` of the constructor.
    void setDeckType(MJ_TYPE type);
    void init();
    // The same seed and number of tiles always give the same wall.
    void shuffle(int seed);

    // Draws a tile. If there is none left, returns a tile with the value -1.
    Tile getTile(bool fromBack);

    // The values of the tiles, each followed by "#".
    std::string export_() const;
    void import(std::string_view deckstr);
    std::vector<std::uint8_t> exportByte() const;
    void importByte(std::string_view deckstr); // values separated by ","

    // Moves the tile with the value `n` to the index `pos` by exchanging two tiles. This is for preset walls.
    void swap(int pos, int n);
    void print() const;

    int tileRemain() const { return tileRemain_; }
    void setTileRemain(int x) { tileRemain_ = x; }

    std::int32_t deckSeed = 0;
    std::vector<std::int32_t> tiles;
    int MAX_numtile = -1; // tiles in the whole wall
    int MAX_hand = -1; // tiles of a winning hand
    int current = 0, last = 0; // the indexes of the next tiles at the front and at the back
    MJ_TYPE mj_type = MJ_TYPE::Korvane;

private:
    void parse(std::string_view text, std::string_view separator);

    int tileRemain_ = 0; // tiles that can be drawn before the round ends
    Rule *rule_;
    RulesContext *context_;
};
