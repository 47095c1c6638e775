// Player: a seat together with the computer player that can play it, or advise the human who does.
//
// The computer player decides as follows:
// - In the variants with 14 tiles, it chooses a plan for the hand (`aiPlan`), such as one suit or only triplets, if the tiles
//   are close enough to it.
// - If a discard leaves a ready hand that can score, it keeps the most valuable such hand. Otherwise, it discards what the plan
//   needs least or, without a plan, the tile after which the most unseen tiles would improve the hand.
// - To decide about a claim, it carries the claim out on its own hand, compares the value with that of passing, and undoes
//   the claim.
//
// A hand is "ready" when one more tile would win; the tiles that would do so are its "waits". `tilesToReady` counts the
// useful tiles that a hand still needs to become ready: 0 is a ready hand, -1 a complete one.
#pragma once

#include "rules/seat.h"

class Player : public Seat {
public:
    // Kinds of hands that the older computer player aims at: one suit (man, pin or sou), or triplets.
    static constexpr int TYPE_MAN = 0, TYPE_TON = 1, TYPE_SHO = 2, TYPE_PONGPONG = 3, TYPE_TOTAL = 4;

    using Seat::Seat;

    void init(MJ_TYPE type, int fan); // at the start of a match
    void renew(int playerIndex); // at the start of a round

    // --- The computer player

    PLAN aiPlan = PLAN::UNKNOWN;
    int willDiscard = -1; // index in the hand of the chosen discard, -1 before the choice
    bool fixdiscard = false; // always discards the tile that was just drawn
    bool aiWillAgari = true; // is allowed to win
    int aiAgariCounterInit = 0; // has no effect
    int aiAgariCounter = 0; // number of wins that the seat still has to pass up
    // A handicap in favour of the human: a "stunned" computer player discards at random and claims nothing. It lasts
    // until the seat has made `aiStunThreshold` discards.
    bool isStun = false;
    int aiStunThreshold = 0;
    bool keepMenzen = false; // in the Taiwanese variants: only claims a chi or pon that leaves a ready hand
    std::array<int, 4> tileCount{}; // by suit (man, sou, pin, honours), three for each meld

    // Returns the limits between which `aiStunThreshold` is chosen at random. They depend on the human's level and place.
    static void GetStun(int level, int lead, bool timeMode, int &min, int &max);
    void aiCheckStun() { isStun = isCPU && static_cast<int>(table.size()) < aiStunThreshold; }
    // Returns the index of the best discard. With `onlyUnlocked`, which only advice for the human uses, it skips tiles that
    // must not be discarded in this turn.
    int aiSelect(bool onlyUnlocked = false);
    // Counts the tiles of each suit and, in the variants with 14 tiles, chooses `aiPlan`. Returns `tilesToReady`, see above.
    int aiprepare();
    // Returns the index of the discard after which the most unseen tiles improve the hand, and its score.
    int ai_tenhou_select(int &ret_score, bool onlyUnlocked = false);
    // Decides what to do on the seat's own turn: sets `action`, `actionExt` and `willDiscard`.
    void aiSelfCommand(int deckTileRemain);
    // Decides whether to claim another seat's discard: sets `action` and `actionExt`. `suggestion` has no effect.
    void aiCommand(Tile current_discard, bool suggestion);
    // Returns the index of the discard that leaves the most valuable ready hand, or -1 if none does. `max_score` becomes the
    // value, or -1. When it is not the seat's turn, there is nothing to discard: only `max_score` is set.
    int expectedIncome(int &max_score);
    // Returns the fan of a win with this tile, which completes the hand, if another seat discards it.
    int fanOfWait(const Tile &wait) const;
    bool isReachable(); // whether the computer player would declare reach now
    // Rates how useful a tile is to the tiles in `inputList`, which contains the tile itself.
    int tileScore(Tile t, const std::vector<Tile> &inputList) const;
    // Returns the fan that a triplet of this honour scores: for a dragon, the seat wind and the prevailing wind.
    int fanTile(Tile t) const;

    // --- The older computer player, which the developer menu can select

    bool oldAI = false;
    std::array<bool, 4> typeCard{}, typeExclusive{}; // by TYPE_…: what the hand aims at, and what its melds rule out
    int countMan = 0, countTon = 0, countSho = 0, countPongKong = 0, countSheung = 0, countPair = 0, countScore = 0;

    void calculateCardType();
    int aiSelectFromKRV();
    void aiCommandFromKRV(Tile current_discard);

    // --- Suggested patterns (see PatternSuggester)

    bool isPatternSuggestion = false;
    std::vector<Pattern> pattern; // their `fan` is multiplied by how complete the pattern is, in percent
    std::array<int, 34> c{}, sea_remain{}; // by kind: tiles in the hand, and tiles that this seat has not seen

    void patternSuggest();
    // Adds the pattern with this name, unless the variant does not have it or the list already contains it.
    void addPat(std::vector<Pattern> &list, std::string_view st, int completeness) const;
    void removePat(std::vector<Pattern> &list, std::string_view st) const;
    bool existsPat(const std::vector<Pattern> &list, std::string_view st, int fan) const; // `fan`: at least so many, 0 for any
    // Whether the seat can still collect `need` tiles of kind `x`. Counts the hand, the unseen tiles, and the last meld that
    // contains the kind.
    bool enough(int x, int need) const;

private:
    void chooseStunThreshold();
    void countSuits();
    PLAN oneSuitPlan(int tilesToReady) const;
    bool shouldCollectTriplets() const;
    bool canDiscard(int index, bool onlyUnlocked) const { return !onlyUnlocked || !hand[index].isLock; }
    int discardForPlan(bool onlyUnlocked) const;
    int discardScoreForTriplets(Tile tile) const;
    int bestTilesToReady(const std::array<int, 34> &indexOfKind, int &bestIndex);
    int countImprovingTiles(int discardedKind, int tilesToReady);
    int discardScore(int kind) const;
    int tryToWin(int kind);
    int waitValue(const Tile &wait, int &fan);
    int readyHandValue(int discardIndex, std::vector<Tile> &waits);
    bool declareWin();
    void chooseKan(bool reachable);
    bool isConcealedKanHarmless(Tile tile, bool reachable);
};
