// One seat at the table: its hand, melds and flowers, and the rule questions about them.
#pragma once

#include "rules/rule.h"
#include "rules/tile.h"
#include "rules/winning_hand.h"

#include <array>
#include <vector>

class Player {
public:
    // The table's rules must outlive the seat.
    Player(int pos, const Rule &rules)
        : rule(&rules), mj_type(rules.mj_type), fanNeed(rules.fanNeed), position(pos) {
        sea_type_remain.fill(4);
        bao_jap.fill(-1);
    }

    const Rule *rule;
    MJ_TYPE mj_type;
    int fanNeed; // minimum fan of a win for this seat

    std::vector<Tile> hand;
    std::vector<Tile> flower;
    std::vector<Set> shown; // melds and concealed kans in order of declaration

    int position;
    int numRound = 0;
    int numDealer = 0;
    int bao = -1; // who pays for others, with a mark of why
    std::array<int, 4> bao_jap;
    std::array<int, 34> sea_type_remain; // copies of each kind that this seat has not seen
    int sea_tile_number = 0; // discards on the table
    int kanNumber = 0, flowerNumber = 0; // replacement draws since the last discard
    bool reached = false, double_reach = false, ibatsu = false;
    bool first_discard = true;
    bool last_tile = false;
    bool someoneGotFlower = false;
    std::array<std::vector<Tile>, 2> dora_list_show;

    // The waits that a win is scored with, set when the hand is fixed. Trials and advice have lists of their own.
    std::vector<Tile> winning_waits;

    // Concealed in the sense of the variant: in some a kan does not open a hand.
    bool isMenzen() const;
    // Exchanges that the hand still needs; -1 when it is complete. `hit` is left out of it, -1 for none.
    int calcSyanten(int hit);

    // Whether the hand, its last tile the winning one, wins: lists and scores every reading in win_hand. In a
    // test nothing is declared and patterns of the first turn do not count. An incomplete hand leaves the list
    // as it was.
    bool canWin(bool test, bool self, bool robbingKan);
    // Copies the seat's situation into a reading.
    void win_hand_update(WinningHand &win_hand_temp, bool robbingKan) const;
    // Chooses the reading that is paid and how its win is celebrated.
    void update_max_win_hand();

    std::vector<WinningHand> win_hand;
    WinningHand max_win_hand;
    bool canWinWithoutCountFan = false; // the last test found a complete hand, whatever its fan
    bool robKan = false; // the last test was a robbed kan
    bool isThirteen = false; // a test of this deal found thirteen orphans
};
