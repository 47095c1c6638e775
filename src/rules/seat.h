// Seat: one of the four seats at the table, with its tiles and everything that the rules allow it to do with them. The table
// creates its seats for a match and calls their functions. The derived class Player adds the computer player.
//
// Many questions (canWin, canChi, canReach …) are answered by trying out the move on the hand and then restoring the hand. The
// results of the last trial stay in win_hand, max_win_hand, ready_hand, real_ready_hand and canWinWithoutCountFan.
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

    // Rules and context belong to the table and must live longer than the seat.
    Seat(int pos, const Rule &rules, RulesContext *context = nullptr);

    // --- the match

    void set_mj_type(MJ_TYPE mjtype, int fan); // the minimum fan of a win; 0 stands for that of the variant
    void init(MJ_TYPE type, int fan); // at the start of a match
    void renew(int playerIndex); // at every deal

    Stat stat;
    MJ_TYPE mj_type = MJ_TYPE::Korvane;
    int fanNeed = 1; // minimum fan of a win for this seat
    int maxHand = 14; // tiles after drawing; 17 in the Taiwanese variants
    bool isClientSide = true; // belongs to a table client; those of the table server play no voices
    SexEnum gender = SexEnum::Female;
    std::string playerName = "unknown";
    int id = 0;
    int point = 0;
    int leading = 0; // place 1 to 4
    std::array<int, 4> pointTaiwan{}, timesTaiwan{}, multiRonRevenge{}; // TAIWAN: for each other seat; set by the table
    int taiwan_paying = 0; // TAIWAN: to be added to `point` when the payment is shown
    int numRound = 0; // rounds since the start of the match, without those in which the dealer stayed dealer
    int numDealer = 0; // how often the dealer has stayed dealer
    int position = 0; // 0 East, the dealer, to 3 North
    float playerTimer = PLAYER_TIME, playerTimerFree = 0;

    // --- the hand

    void addHand(Tile t);
    void addShown(Set s) { shown.push_back(std::move(s)); }
    // Moves one flower from the hand to `flower`. Returns false if there is none. The table then draws a replacement.
    bool removeFlower();
    static void sort(std::vector<Tile> &list) { std::sort(list.begin(), list.end(), Tile::tileComparer); }
    void unlockAll();
    int size() const { return static_cast<int>(hand.size()); }
    int tile_value(int pos) const;
    int flower_value(int pos) const { return flower[pos].value; }
    // Returns whether the seat has exactly this tile, not another one of its kind.
    bool exists(Tile t, bool withShown) const;
    // Returns how many tiles of a kind the seat has. With `withShown`, this includes the triplets and kans on the table.
    int exists(int type, bool withShown) const;
    // Returns whether the hand is concealed, that is, without melds on the table. Concealed kans do not matter, except in CANTON.
    // In TAIWAN, open kans do not matter either.
    bool isMenzen() const;
    // Returns how many tiles have to be exchanged until the hand is one tile short of a win: 0 if it is waiting for its last
    // tile, -1 if it is complete, -2 if it has too many tiles. The tile at the index `hit` is ignored (-1: none).
    int calcSyanten(int hit = -1);
    std::string_view posst() const; // the seat wind for the log: 東位 …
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
    // Remembers that the seat at the position `from` discarded a tile of this kind and this seat did not claim it. If it could
    // have won with that tile, this sets `watering`.
    void setSameRound(int type, int from);
    // Determines which claims the seat can make on the discard `v`.
    void update_waiting_list(int v, int turn_player);
    int canChiWay(int v); // returns a combination of kChiWays
    bool canChi(int v) { return canChiWay(v) > 0; }
    bool canPon(int v) const;
    bool canBigKan(int v) const; // with a discard and three tiles of the hand
    bool canHiddenKan(int v) const; // with four tiles of the hand; -1 stands for any kind
    bool canAddKan(int v) const; // with a triplet on the table and one tile of the hand; -1 stands for any kind
    bool canKan(int v) const { return canBigKan(v) || canHiddenKan(v) || canAddKan(v); }
    // Returns whether the seat has the tiles for this chi, pon or kan. `extension` is the way of a chi and kKeepsRedFive.
    bool canClaim(ACTION claim, Tile target, int extension);
    // These three make a meld with `target`. If the hand does not contain the other tiles, they return false and change nothing.
    // Without `perform`, they only try it out: they take the tiles out of the hand, which the caller has to restore.
    bool chi(Tile target, int discard_player, int chiWay, bool perform);
    bool pon(Tile target, int discard_player, bool withRed, bool perform);
    bool kan(Tile target, int discard_player, bool perform); // on its own turn, the seat passes its own `position`
    bool canRon(int v, bool robbingKan);
    void ron(Tile target, int discard_player, bool robbingKan);
    // Whether the player has to choose between several ways of a chi.
    bool chiChoice(Tile target);
    // Whether the player has to choose between a red and an ordinary five.
    bool chiChoiceRed(Tile target);
    bool ponChoice(Tile target) const;
    // Ends a trial by restoring the hand. Tiles that the trial locked stay locked, also in `previousHand`.
    void restoreHand(std::vector<Tile> &previousHand);
    void playVoice(VOICE voice);

    // --- liability, see SeatState::bao

    // Added to the position of the seat that discarded the tile for a kan or for the third triplet of dragons.
    static constexpr int kKanLiability = 10, kThirdDragonLiability = 100;

    bool check_three_dollar() const; // three melds of dragons on the table
    bool check_four_happy() const; // four melds of winds
    bool check_four_renko() const; // four triplets of consecutive ranks in one suit
    void set_bao_jap(int x, int num) { bao_jap[x] += num; }

    // --- on its own turn

    void discard(int x);
    bool canTsumo();
    void tsumo();
    void update_selfKanTable();
    bool kanChoice() const; // whether the player has to choose between several kans
    // Returns whether the hand is one tile short of a win, after a discard if it is this seat's turn. Updates ready_hand or
    // real_ready_hand.
    bool canReach();
    void reach();
    // Returns whether the seat wins because of its flowers.
    bool flowerChance(bool isFirstCheck);
    // Wins because of the flowers. `victim` is the position of the seat that pays, or -1 if all pay.
    void flowerWin(int victim, bool isTurnPlayer);

    // --- winning

    // Returns one tile of each kind that would complete the hand, even if the win had too little fan.
    std::vector<Tile> waits();
    // Some patterns depend on the waits before the winning tile came. The table calls this after the deal, after a discard and
    // after a meld. After a kan, that is before the replacement tile is drawn.
    void updateWinningWaits() { winning_waits = waits(); }

    // Returns whether the hand wins with its last tile, and fills win_hand with all ways to divide the hand into sets. If the
    // hand is not complete, win_hand does not change. `test` means that the seat does not declare the win yet; patterns for a
    // win before the first discard then do not count. `self` means that the seat drew the winning tile itself.
    bool canWin(bool test, bool self, bool robbingKan);
    // Copies the state of the seat into a winning hand.
    void win_hand_update(WinningHand &win_hand_temp, bool robbingKan) const;
    // Sets max_win_hand to the best hand of win_hand, and chooses the effect that celebrates the win.
    void update_max_win_hand();

    std::vector<WinningHand> win_hand;
    WinningHand max_win_hand;
    bool canWinWithoutCountFan = false; // the last win test found a complete hand, perhaps with too little fan

    const Rule *rule;
    RulesContext *context; // never nullptr

protected:
    Syanten syanten;

private:
    void resetTimer();
    void baoUpdate(int discard_player, bool isKan);
    // Removes a tile of this kind from the hand and returns its value, or -1 if there is none. Red fives are only taken with
    // `withRed`.
    int takeFromHand(int type, bool withRed);
    int relativePosition(int from) const { return (from - position + 4) % 4; } // 1 for the next seat, 3 for the previous one
    bool kanOnOwnTurn(Tile target, bool perform);
    // Locks the tiles that the seat cannot discard after a claim. `otherEndType` is the kind at the other end of the run, or -1.
    void lockAfterClaim(int claimedType, int otherEndType);
};
