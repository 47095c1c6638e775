// Player: a seat with the computer player that may drive it, or help a person who does.
#pragma once

#include "rules/seat.h"

class Player : public Seat {
public:
    // Hand types of the older computer player.
    static constexpr int TYPE_MAN = 0, TYPE_TON = 1, TYPE_SHO = 2, TYPE_PONGPONG = 3, TYPE_TOTAL = 4;

    using Seat::Seat;

    void init(MJ_TYPE type, int fan); // at the start of a match
    void renew(int playerIndex); // at every deal

    // --- the computer player

    PLAN aiPlan = PLAN::UNKNOWN;
    int willDiscard = -1; // the hand index that it has chosen
    bool fixdiscard = false; // discards what it draws
    bool aiWillAgari = true; // may declare wins
    int aiAgariCounterInit = 0, aiAgariCounter = 0; // wins that it still lets pass
    bool isStun = false; // in its handicap window: its first discards are random
    int aiStunThreshold = 0;
    bool keepMenzen = false;
    std::array<int, 4> tileCount{}; // by suit, melds included

    static void GetStun(int level, int lead, bool timeMode, int &min, int &max);
    void aiCheckStun() { isStun = isCPU && static_cast<int>(table.size()) < aiStunThreshold; }
    int aiSelect(bool onlyFree = false); // true: among the tiles that may go now. Only advice asks so: computer players do not
    int aiprepare();
    int ai_tenhou_select(int &ret_score, bool onlyFree = false);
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

private:
    void drawHandicap();
    void countSuits();
    PLAN oneSuitPlan(int distance) const;
    bool plansTriplets() const;
    bool mayGo(int position, bool onlyFree) const { return !onlyFree || !hand[position].isLock; }
    int selectByPlan(bool onlyFree) const;
    int scoreForTriplets(Tile tile) const;
    int nearestWithout(const std::array<int, 34> &places, int &position);
    int acceptedWithout(int kind, int before);
    int keepingScore(int kind) const;
    int waitValue(const Tile &wait, int &fan);
    int valueWithout(int position, std::vector<Tile> &waits);
    bool declaresOwnWin();
    void chooseOwnKan(bool reachable);
    bool worthConcealing(Tile thrown, bool reachable);
};
