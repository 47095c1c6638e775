// Seat: one seat at the table, and every rule question about what it holds. The table deals, calls the operations in turn
// and reads the answers; a seat plays one match. Whoever thinks for it is a Player.
//
// Questions try a move on the seat's own hand and put the hand back; what the last trial found (win_hand,
// max_win_hand, ready_hand, real_ready_hand, canWinWithoutCountFan) stays until the next one.
#pragma once

#include "rules/rule.h"
#include "rules/rules_context.h"
#include "rules/seat_state.h"
#include "rules/stat.h"
#include "rules/syanten.h"
#include "rules/winning_hand.h"

#include <string>
#include <string_view>

class Seat : public SeatState {
public:
    static constexpr float TURN_TIME = 10, PLAYER_TIME = 30, FREE_TIME = 2; // seconds

    // Rules and context belong to the table and must outlive the seat.
    Seat(int pos, const Rule &rules, RulesContext *context = nullptr);

    // --- the match

    void set_mj_type(MJ_TYPE mjtype, int fan); // a fan of 0 stands for the variant's own minimum
    void init(MJ_TYPE type, int fan); // at the start of a match
    void renew(int playerIndex); // at every deal

    Stat stat;
    MJ_TYPE mj_type = MJ_TYPE::Korvane;
    int fanNeed = 1; // minimum fan of a win for this seat
    int maxHand = 14; // tiles while drawing; 17 in the Taiwanese variants
    bool isClientSide = true; // only seats of the user's own mirror speak
    SexEnum gender = SexEnum::Female;
    std::string playerName = "unknown";
    int id = 0;
    int point = 0;
    int leading = 0; // placing 1 to 4
    std::array<int, 4> pointTaiwan{}, timesTaiwan{}, multiRonRevenge{}; // by opponent, kept by the table
    int taiwan_paying = 0;
    int numRound = 0; // four hands to a round wind
    int numDealer = 0; // how often the dealer stayed
    int position = 0; // 0 East, the dealer, to 3 North
    float playerTimer = PLAYER_TIME, playerTimerFree = 0;

    // --- the hand

    void addHand(Tile t);
    void addShown(Set s) { shown.push_back(std::move(s)); }
    bool removeFlower(); // moves one from the hand to the flowers; the table draws its replacement
    static void sort(std::vector<Tile> &list) { std::sort(list.begin(), list.end(), Tile::tileComparer); }
    void unlockAll();
    int size() const { return static_cast<int>(hand.size()); }
    int tile_value(int pos) const;
    int flower_value(int pos) const { return flower[pos].value; }
    bool exists(Tile t, bool withShown) const; // this very instance
    int exists(int type, bool withShown) const; // how many of a kind, 3 for a shown triplet, 4 for a kan
    // Concealed in the sense of the variant: in some a kan does not open a hand.
    bool isMenzen() const;
    // Exchanges that the hand still needs, the tile at index `hit` left out (-1: none); -2 when it is too large.
    int calcSyanten(int hit);
    std::string_view posst() const; // 東位 and so on, heads the seat's debug lines
    void print(const std::vector<Tile> &list, std::string_view header) const;
    void printHand() const;

    void set_last_tile() { last_tile = true; }
    void set_first_discard() { first_discard = false; }
    bool get_first_discard() const { return first_discard; }
    void set_someoneGotFlower() { someoneGotFlower = true; }
    void set_allFlowerOut() { allFlowerOut = true; }
    void set_ibatsu(bool x) { ibatsu = x; }

    // --- claims on a discard

    void sameRoundReset() { sameRoundFrom.fill(-1); }
    void setSameRound(int type, int from);
    void update_waiting_list(int v, int turn_player);
    int canChiWay(int v); // bits: 1 the discard is the highest of the run, 2 the middle, 4 the lowest
    bool canChi(int v) { return canChiWay(v) > 0; }
    bool canPon(int v) const;
    bool canBigKan(int v) const;
    bool canHiddenKan(int v) const;
    bool canAddKan(int v) const;
    bool canKan(int v) const { return canBigKan(v) || canHiddenKan(v) || canAddKan(v); }
    bool canClaim(ACTION claim, Tile target, int extension); // a chi, pon or kan in just this way
    // Each needs its tiles in the hand, or changes nothing and returns false. Without `perform` it is a trial:
    // the tiles leave the hand, which the caller puts back.
    bool chi(Tile target, int discard_player, int chiWay, bool perform);
    bool pon(Tile target, int discard_player, bool withRed, bool perform);
    bool kan(Tile target, int discard_player, bool perform); // one's own position: a kan on one's own turn
    bool canRon(int v, bool robbingKan);
    void ron(Tile target, int discard_player, bool robbingKan);
    // What the user has to choose: between several ways, and whether a red five goes along.
    bool chiChoice(Tile target);
    bool chiChoiceRed(Tile target);
    bool ponChoice(Tile target) const;
    // Ends a trial: the hand is `before` again. Locks that the trial set stay on their tiles, and the next one heeds them.
    void putBack(std::vector<Tile> &before);
    void playVoice(VOICE voice);

    // --- who pays for others: `bao` holds a position plus one of these for what it fed

    static constexpr int kFedKan = 10, kFedThirdDragon = 100;

    bool check_three_dollar() const;
    bool check_four_happy() const;
    bool check_four_renko() const;
    void set_bao_jap(int x, int num) { bao_jap[x] += num; }

    // --- its own turn

    void discard(int x);
    bool canTsumo();
    void tsumo();
    void update_selfKanTable();
    bool kanChoice() const;
    bool canReach(); // fills the ready lists
    void reach();
    bool flowerChance(bool isFirstCheck);
    void flowerWin(int victim, bool isTurnPlayer);

    // --- winning

    // Every kind that would complete the hand, whatever it scores, as new tiles of no fan.
    std::vector<Tile> waits();
    // The waits that a win is scored with. They are fixed with the hand: after the deal and its flower replacements, after
    // a discard, and after a kan before its replacement draw. No trial changes them for long.
    void fixWaits() { winning_waits = waits(); }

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

    const Rule *rule;
    RulesContext *context; // never none

protected:
    Syanten syanten;

private:
    void resetTimer();
    void baoUpdate(int discard_player, bool isKan);
    // Takes the first tile of a kind out of the hand, red fives only where `withRed`; -1 when there is none.
    int takeTile(int type, bool withRed);
    int seatSeen(int from) const { return (from - position + 4) % 4; } // 1 the next one, 3 the one before
    bool ownKan(Tile target, bool perform);
    void lockAfterClaim(int claimedType, int otherEnd);
};
