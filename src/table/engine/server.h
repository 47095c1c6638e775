// Server: the round engine. It knows what is true at one table: it deals, lets computer seats decide, checks every
// answer, settles the points and tells all by broadcasts. It never waits: the pace of the table is the mirror's.
//
// Play one hand: initGame or a NEXT_GAME request deals, READY starts, Update steps until gameFinish.
#pragma once

#include "table/engine/table_state.h"

#include <string>
#include <string_view>
#include <vector>

class Server : public TableState {
public:
    Server(Rule &rule, TableContext &context);

    void initGame(MJ_TYPE mj_type, int fan, bool isContinue);
    // Deals a hand; with a stored wall in place nothing is shuffled or recorded.
    void renew(bool resumeWithNoDeck);
    // Handles one message of the client; the reply, often empty.
    std::string parseRequest(std::string_view request);
    // One step: resolves a claim window, lets the turn player draw, lets a computer turn player decide.
    void Update();

    // Broadcasts not yet collected.
    std::vector<std::string> boardcastBufferList;

    // --- Switches.
    bool DEMO = false; // the rounds go on for ever
    int playerToStart = 1;
    bool preset = false; // a developer's wall
    int presetStartDealer = 0, deckPresetCode = -1;
    bool fixDiscard = false;

    static int GetAgariByLevel_(int level); // the computer players' budget of wins
    int GetSeed(bool IsServerOverride);
    static void SetSeedOverride(int value);

    // Settles an ended hand. Column k holds what each seat has after settlement k of the hand.
    int numWinner = 0;
    std::array<std::array<int, 3>, 4> playerPoint{};
    using PairLedger = std::array<std::array<std::array<int, 3>, 4>, 4>;
    PairLedger playerPointTaiwan{}, playerTimesTaiwan{};

    bool resuming = false, resumeEnd = false; // a record is fed; the feed has ended
    bool refusedFed = false; // the last message of a fed record does not fit its hand
    // Where the log of the match record is damaged: a new wall, and the points that the hand began with. False: the rest is
    // damaged, too.
    bool dealAnew();
    bool isStandingStill() const; // nothing will change without an answer from outside
    std::string silentSeats() const;

    // Reads "123m44z" and the like: tile values, `c` counting the copies of each kind.
    static void parseTenhou(std::string_view st, std::vector<int> &output, std::array<int, 34> &c);

private:
    // --- The deal.
    void setUpMatch(MJ_TYPE mj_type, int fan, bool isContinue);
    void AiAgariSetting();
    void deckPreset();
    void recordDeal();
    std::shared_ptr<BattleDataInfo> freshRecord(MJ_TYPE mj_type) const;

    // --- Turns and claims.
    void resolveClaims();
    void keepOneWinner(ACTION &result);
    void declareWinners();
    void stepDraw();
    void stepComputer();
    bool drawTile();
    bool drawnFlower();
    void flowerChance(Player &seat);
    bool discardTile(int x);
    void answerDiscard(Player &seat);
    void letDecide(Player &seat);
    void declineUntakenFlowerWin(const Message &message);
    bool selfActionPerform(ACTION action, int extension);
    void declineFlowerWin();
    bool performReach(int tile);
    bool performWin(int extension);
    bool performKan(int kind);
    void askToRob(int kind);
    void answerKan(Player &seat);
    bool isFed() const { return resuming && !resumeEnd; }
    void discardOfComputer(int index);
    int flowerDebtor() const;
    std::string selfActionText(ACTION action, int extension) const;

    // --- Requests.
    std::string answered(std::string_view request);
    bool requestDiscard(const Message &message);
    void requestClaim(const Message &message);
    void notePass(Player &seat) const;
    bool requestClaimResult(const Message &message);
    bool requestSelfAction(const Message &message);
    void requestNextGame();
    void requestReady();
    std::string winPatterns() const;
    std::string scoring(const Message &message) const;
    void sendAll(const std::string &text);

    // --- The end of a hand.
    void endGame(bool win);
    void logHand(bool win);
    void settleWinner(int position, bool windEnds);
    void keepStatistics() const; // in the match record
    void updateScore(int position, bool windEnds);
    int liableSeat(const Player &winner) const;
    void pullDealer();
    void taiwanPointCheckout();
    void taiwanPointReset(int i, int j);
    void settleTaiwan(Player &winner, int loser, int fan);
    void snapshot();
    void updateLeading();
    void taiwanPaid() override;
    void copyPoints() const; // into the match record

    // --- Resume.
    std::string resume(networkHeader reply, bool bugReport);
    std::string resumeGame(const std::string &content);
    void resumeEnded(bool wholeRecord);

    int numReady = 0, numNext = 0;
    bool allReady = false, allNext = false;
    bool AIThinkNow = false;
    std::string sendAllLast;
};
