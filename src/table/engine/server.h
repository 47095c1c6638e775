// Server: the table server, which decides what is true at one table. It deals, lets the computer players decide, checks every
// action, settles the points and sends all changes to the table client. It never waits: the table client sets the pace.
//
// To play a round: initGame or a NEXT_GAME request deals, READY starts the round, and then Update is called until gameFinish.
#pragma once

#include "table/engine/table_state.h"

#include <string>
#include <string_view>
#include <vector>

class Server : public TableState {
public:
    Server(Rule &rule, TableContext &context);

    void initGame(MJ_TYPE mj_type, int fan, bool isContinue);
    // Shuffles a new wall, deals a round and records it. When a match record is resumed, this deals the stored wall instead and
    // records nothing, unless `resumeWithNoDeck` says that the record contains no wall.
    void renew(bool resumeWithNoDeck);
    // Handles a message from the table client and returns the reply, or an empty text.
    std::string parseRequest(std::string_view request);
    // Does the next step: handles the seats' claims, lets the turn player draw, or lets a computer player act.
    void Update();

    std::vector<std::string> boardcastBufferList; // messages to the table client, which collects them

    // --- Settings.
    bool DEMO = false;     // the match never ends
    int playerToStart = 1; // how many people play
    bool preset = false;   // deal the wall with the number `deckPresetCode`
    int presetStartDealer = 0, deckPresetCode = -1;
    bool fixDiscard = false; // with a preset wall, the computer players discard what they draw

    static int GetAgariByLevel_(int level); // see AiAgariSetting
    int GetSeed(bool IsServerOverride);
    static void SetSeedOverride(int value);

    // --- Playback of the stored messages of a round.
    bool rejectedPlaybackMessage = false; // the last message did not fit the round; only Server changes it
    // If the stored messages are damaged: shuffles a new wall for the round, with the points with which it began. Returns false
    // if the rest of the match record is damaged, too.
    bool redealRound();

    bool isIdle() const;                 // nothing will change until a message arrives
    std::string unansweredSeats() const; // for error messages

    // Reads tiles such as "123m44z" and appends their values. `c` counts how many copies of each kind are already used.
    static void parseTenhou(std::string_view st, std::vector<int> &output, std::array<int, 34> &c);

private:
    // --- The deal.
    void setUpMatch(MJ_TYPE mj_type, int fan, bool isContinue);
    void AiAgariSetting();
    void deckPreset();
    void recordDeal(std::vector<std::uint8_t> wall);
    std::shared_ptr<BattleDataInfo> createMatchRecord(MJ_TYPE mj_type) const;

    // --- Claims.
    void resolveClaims();
    void keepOneWinner();
    void declareWinners();
    // These decide for a computer player.
    void chooseClaimFor(Player &seat);
    void answerDiscardFor(Player &seat);
    void answerKanFor(Player &seat);

    // --- Turns.
    void startTurn();
    bool drawTile();
    bool offerWinOnDrawnFlower();
    void offerFlowerWin(Player &seat);
    void declineFlowerWin();
    void declineSkippedFlowerWin(const Message &message);
    void activateComputerPlayer();
    void playComputerTurn();
    bool discardTile(int x);
    void discardForComputer(int index);
    bool selfActionPerform(ACTION action, int extension);
    bool performReach(int tile);
    bool performWin(int extension);
    bool performKan(int kind);
    void offerRobbing();

    // --- Messages of the table client. Those that return bool return whether the action was possible.
    std::string handleRequest(std::string_view request);
    bool handleDiscard(const Message &message);
    void handleClaim(const Message &message);
    bool handleRecordedClaims(const Message &message);
    bool handleSelfAction(const Message &message);
    void handleNextGame();
    void handleReady();
    std::string winPatternReply() const;
    std::string scoringReply(const Message &message) const;
    void blockKindUnlessWon(Player &seat) const;
    void sendAll(const std::string &text);

    // --- The end of a round.
    void endGame(bool win);
    void logRound(bool win);
    void settleWinner(int position, bool prevailingWindEnds);
    void updateScore(int position, bool prevailingWindEnds);
    int liableSeat(const Player &winner) const;
    void pullDealer();
    void payDebtsToLosers(int payer);
    void increaseDebtsToWinners(int payer);
    void taiwanPointCheckout();
    void taiwanPointReset(int i, int j);
    void settleTaiwan(Player &winner, int loser, int fan);
    void storeSettlement();
    void onTaiwanPayment() override;
    void storeStatistics() const; // in the match record
    void storePoints() const;
    // The settlements of the round: one for each winner, or a single one if nobody has won.
    int numWinner = 0;
    std::array<std::array<int, 3>, 4> playerPoint{}; // points by seat after each settlement
    // For each pair of seats after each settlement: what they owe each other, and how many wins there were between them.
    using PairLedger = std::array<std::array<std::array<int, 3>, 4>, 4>;
    PairLedger playerPointTaiwan{}, playerTimesTaiwan{};

    // --- Playback.
    std::string startPlayback(networkHeader reply, bool bugReport);
    std::string resumeGame(const std::string &content);
    void continueAfterPlayback(bool continuesTurn);
    bool isPlayingBack() const { return resuming && !resumeEnd; }
    bool resuming = false, resumeEnd = false; // a playback has begun; its last message has been handled

    int numReady = 0, numNext = 0; // how many players are ready for this round, and for the next one
    bool allReady = false, allNext = false;
    bool AIThinkNow = false; // the turn player is a computer player and has to act
    std::string sendAllLast; // the last message sent to the table client
};
