// The wall of one table: the order of its tiles, drawn from the front, replacements from the back.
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
    // Setting the variant loads it into the table's rules, which must outlive the wall.
    explicit Deck(Rule &rules, RulesContext *context = nullptr);
    void setDeckType(MJ_TYPE type);
    void init();
    // The order follows from the seed and the wall's size alone.
    void shuffle(int seed);

    // Beyond the wall's ends there is no tile, and no counter moves.
    Tile getTile(bool fromBack);

    // Text form: every value followed by "#". Byte form: values joined by ",".
    std::string export_() const;
    void import(std::string_view deckstr);
    std::vector<std::uint8_t> exportByte() const;
    void importByte(std::string_view deckstr);

    // Moves an instance to a place of the wall, for preset games.
    void swap(int pos, int n);
    void print() const;

    int tileRemain() const { return tileRemain_; }
    void setTileRemain(int x) { tileRemain_ = x; }

    std::int32_t deckSeed = 0;
    std::vector<std::int32_t> tiles;
    int MAX_numtile = -1;
    int MAX_hand = -1;
    int current = 0, last = 0; // the next draws from front and back
    MJ_TYPE mj_type = MJ_TYPE::Korvane;

private:
    void load(std::string_view text, std::string_view separator);

    int tileRemain_ = 0; // that may be drawn before the hand ends
    Rule *rule_;
    RulesContext *context_;
};
