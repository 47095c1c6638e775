// One way to read and score a winning hand: the reading, the situation in which it won, and the patterns found.
// The win test makes one record for each reading; the table counts the paid one again at the end of the hand.
// The pattern hint uses a record as a plain list of patterns.
#pragma once

#include "rules/tile.h"

#include <array>
#include <span>
#include <string_view>
#include <vector>

class WinningHand {
public:
    // The reading: the pair first, then the concealed sets, then the seat's melds. A flower win has none.
    std::array<Set, 16> set;
    int win_num_set = 0;
    std::span<Set> ownParts() { return std::span(set).first(win_num_set - shown_hand.size()); }
    std::span<const Set> parts() const { return std::span(set).first(win_num_set); }
    void add_set(int x, const Set &s);

    // The hand and the table at the moment of the win.
    MJ_TYPE mj_type = MJ_TYPE::Korvane;
    std::vector<Set> shown_hand;
    std::vector<Tile> tiles; // concealed, the winning tile among them
    std::vector<Tile> flowers;
    std::vector<Tile> real_ready_hand; // the waits before the win
    std::array<std::vector<Tile>, 2> dora_list_show;
    Tile winning_tile;
    int numRound = 0; // four hands to a round wind
    int numDealer = 0;
    int position = 0; // 0 East, the dealer
    int bao = 0;
    std::array<int, 4> bao_jap{};
    int from_deck_back = 0; // replacement draws after kans that led to this win
    int from_deck_back_flower = 0;
    int sea_tile_number = 0; // discards on the table, larger Taiwanese variant only
    int num_winner = 1; // set by the table when several seats win on one discard
    int dora = 0;
    bool self_pick = false;
    bool menzen = false;
    bool robbingKan = false;
    bool reached = false;
    bool double_reach = false;
    bool ibatsu = false;
    bool first_discard = false;
    bool last_tile = false;
    bool lastShownTile = false; // no copy of the winning kind was left
    bool someoneGotFlower = false;
    bool nagashi_mangan = false;

    // The seat that pays for others; -1: none.
    int get_bao() const { return bao % 10; }

    // The result.
    std::vector<Pattern> pattern;
    int total_fan = 0;
    int total_fu = 0;
    int winningEffect = -1; // how the win is celebrated, 0 to 2

    // Finds and adds up the patterns; returns the total. Counting again gives the same.
    int countFan();

    // A fan of -1 means the variant's own value. A pattern that was found before moves to the end, and its fans add up.
    // A name that the variant does not have adds a pattern without name and fan.
    void add(std::string_view st, int fan);
    void add(int id, int fan);
    void remove(std::string_view st);
    void remove(int id);
    bool check(std::string_view st) const;
    bool check(int id) const;
};
