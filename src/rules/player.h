// One seat at the table: its hand, melds and flowers, every rule question about them, and the computer player that
// may drive it. The table deals, calls the operations in turn and reads the answers; a seat plays one match.
//
// Questions try a move on the seat's own hand and put the hand back; what the last trial found (win_hand,
// max_win_hand, ready_hand, real_ready_hand, canWinWithoutCountFan) stays until the next one.
#pragma once

#include "rules/rule.h"
#include "rules/rules_context.h"
#include "rules/stat.h"
#include "rules/syanten.h"
#include "rules/tile.h"
#include "rules/winning_hand.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

class Player {
public:
    static constexpr float TURN_TIME = 10, PLAYER_TIME = 30, FREE_TIME = 2; // seconds
    // Hand types of the older computer player.
    static constexpr int TYPE_MAN = 0, TYPE_TON = 1, TYPE_SHO = 2, TYPE_PONGPONG = 3, TYPE_TOTAL = 4;

    // Rules and context belong to the table and must outlive the seat.
    Player(int pos, const Rule &rules, RulesContext *context = nullptr);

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

    std::vector<Tile> hand;
    std::vector<Tile> flower;
    std::vector<Tile> table; // its discards
    std::vector<Set> shown; // melds and concealed kans in order of declaration
    std::array<int, 34> sea_type_remain{}; // copies of each kind that this seat has not seen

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

    // --- what has happened in this hand

    int discardCount = 0;
    ACTION action = ACTION::UNKNOWN, lastAction = ACTION::UNKNOWN;
    int actionExt = 0; // chi way (+ 8 keeps the red five), kind of a kan, index of the reach discard, flower win
    bool isWinner = false, isFlowerWin = false;
    bool reached = false, reaching = false, reachChoosing = false, double_reach = false;
    bool ibatsu = false; // within one go-round of its reach
    bool watering = false; // let a win pass, may not win on a discard
    int kanNumber = 0, flowerNumber = 0; // replacement draws since its last discard
    bool kanOther = false; // its last kan was made on a discard
    bool actionPerformed = false; // claimed or declared since its last discard
    bool set_flower = false, set_grass = false; // flower bonuses, kept by the table
    bool initFlowerWinChecked = false;
    bool last_tile = false;
    bool first_discard = true; // its first go-round is not over
    bool someoneGotFlower = false, allFlowerOut = false;
    bool nagashi_mangan = false;
    int sea_tile_number = 0; // discards on the table
    int tileRemain = 144; // in the wall, as last told
    std::array<std::vector<Tile>, 2> dora_list, dora_list_show;

    void set_last_tile() { last_tile = true; }
    void set_first_discard() { first_discard = false; }
    bool get_first_discard() const { return first_discard; }
    void set_someoneGotFlower() { someoneGotFlower = true; }
    void set_allFlowerOut() { allFlowerOut = true; }
    void set_ibatsu(bool x) { ibatsu = x; }

    // --- claims on a discard

    std::array<int, 34> waiting_list{}; // claim bits by kind: 1 chi, 2 pon, 4 kan, 8 win
    std::array<int, 34> sameRoundFrom{}; // who first discarded a kind that the seat let pass in this go-round; -1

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

    // --- who pays for others

    static constexpr int kFedKan = 10, kFedThirdDragon = 100;
    int bao = -1; // a position, plus one of these for what it fed; -1 nobody
    std::array<int, 4> bao_jap{};

    bool check_three_dollar() const;
    bool check_four_happy() const;
    bool check_four_renko() const;
    void set_bao_jap(int x, int num) { bao_jap[x] += num; }

    // --- its own turn

    std::array<bool, 34> canSelfKan{};
    std::array<std::vector<Tile>, 17> ready_hand; // by hand index: the waits that discarding it leaves
    std::vector<Tile> real_ready_hand; // the waits of a waiting hand, also rewritten by trials and advice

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
    // The waits that a win is scored with; no trial touches them. They are fixed with the hand: after the deal and
    // its flower replacements, after a discard, and after a kan before its replacement draw.
    void fixWaits() { winning_waits = waits(); }
    std::vector<Tile> winning_waits;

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
    bool isThirteen = false; // a test of this hand found thirteen orphans

    // --- the computer player

    bool isCPU = true;
    PLAN aiPlan = PLAN::UNKNOWN;
    int willDiscard = -1; // the hand index that it has chosen
    bool fixdiscard = false; // discards what it draws
    bool aiWillAgari = true; // may declare wins
    int aiAgariCounterInit = 0, aiAgariCounter = 0; // wins that it still lets pass
    bool aiAgariWater = false; // let a win pass, may not win on a discard
    bool isStun = false; // in its handicap window: its first discards are random
    int aiStunThreshold = 0;
    bool keepMenzen = false;
    std::array<int, 4> tileCount{}; // by suit, melds included

    static void GetStun(int level, int lead, bool timeMode, int &min, int &max);
    void aiCheckStun() { isStun = isCPU && static_cast<int>(table.size()) < aiStunThreshold; }
    int aiSelect();
    int aiprepare();
    int ai_tenhou_select(int &ret_score);
    void aiSelfCommand(int deckTileRemain);
    void aiCommand(Tile current_discard, bool suggestion);
    int expectedIncome(int &max_score);
    bool isReachable();
    int tileScore(Tile t, const std::vector<Tile> &inputList) const;
    int fanTile(Tile t) const;

    // The older one of the house variant.
    bool oldAI = false;
    std::array<bool, 4> typeCard{}, typeExclusive{};
    int countMan = 0, countTon = 0, countSho = 0, countPongKong = 0, countSheung = 0, countPair = 0, countScore = 0;

    void calculateCardType();
    int aiSelectFromKRV();
    void aiCommandFromKRV(Tile current_discard);

    // --- the pattern hint

    bool isPatternSuggestion = false;
    std::vector<Pattern> pattern; // fan times completeness in percent
    std::array<int, 34> c{}, sea_remain{};

    void patternSuggest();
    // By the variant's names; a pattern is listed once, as complete as it was first found.
    void addPat(std::vector<Pattern> &list, std::string_view st, int completeness) const;
    void removePat(std::vector<Pattern> &list, std::string_view st) const;
    bool existsPat(const std::vector<Pattern> &list, std::string_view st, int fan) const; // 0: of any fan
    // Whether so many copies of a kind can still come together: those of the last meld with it, held and unseen ones.
    bool enough(int x, int need) const;

    const Rule *rule;
    RulesContext *context; // never none

private:
    // The computer player's steps.
    void countSuits();
    PLAN oneSuitPlan(int distance) const;
    bool plansTriplets() const;
    int selectByPlan() const;
    int scoreForTriplets(Tile tile) const;
    int acceptedWithout(int kind, int before);
    int keepingScore(int kind) const;
    int waitValue(const Tile &wait, int &fan);
    int valueWithout(int position, std::vector<Tile> &waits);
    bool declaresOwnWin();
    void chooseOwnKan(bool reachable);
    bool worthConcealing(Tile thrown, bool reachable);

    void resetTimer();
    void drawHandicap();
    void baoUpdate(int discard_player, bool isKan);
    // Takes the first tile of a kind out of the hand, red fives only where `withRed`; -1 when there is none.
    int takeTile(int type, bool withRed);
    int seatSeen(int from) const { return (from - position + 4) % 4; } // 1 the next one, 3 the one before
    bool ownKan(Tile target, bool perform);
    void lockAfterClaim(int claimedType, int otherEnd);
    std::vector<int> kindsForChi(int type, int way) const;

    Syanten syanten;
};
