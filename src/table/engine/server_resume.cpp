// Server: the playback of a stored round, and walls that are fixed in advance.
#include "table/engine/server.h"

#include "foundation/core/alt_debug.h"
#include "foundation/core/list_extension.h"
#include "foundation/core/string_extension.h"
#include "rules/tile_notation.h"
#include "table/engine/stored_round.h"

#include <algorithm>

using AltDebug::Debug;

namespace {

struct PresetWall {
    int code;
    std::array<const char *, 4> hands; // by position
    const char *front, *back;          // the next tiles that are drawn from either end of the wall
};

constexpr PresetWall kPresets[] = {
    {1, {"2222346668s666z", "", "", ""}, "9m68s", ""},
    {2, {"3s7777z", "222z1245677799s", "", ""}, "", ""},
    {3, {"112233m1122399p", "", "", ""}, "1s777z3p", ""},
    {4, {"11123556677s44z", "", "", ""}, "1s777z4s", ""},
    {5, {"1112345678999m", "", "", ""}, "", ""},
    {6, {"23455z", "", "", "1122233344456z"}, "17771z", "6z12345678f"},
    {7, {"11z123345m123789s88p", "", "", ""}, "", ""},
};
constexpr PresetWall kTutorial{0, {"1112345667m445p", "", "", ""}, "23z8s5m8s7m7z8264s8m567z4m19s4z9m", ""};

} // namespace

// Restores the stored round that is to be resumed or replayed. The reply contains its text, from which the table client restores it, too.
std::string Server::startPlayback(networkHeader reply, bool bugReport) {
    BattleData &battle = context().battle();
    numReady = 0;
    if (bugReport) { // from now on, no message about the current round is accepted
        waiting_someone = false;
        turnNumber = 0;
    }
    const bool isReplay = reply == networkHeader::REPLAY;
    if (!isReplay)
        context().loadMatchRecord(bugReport);
    const std::string stored = battle.Data ? battle.Data->ToString() : std::string();
    const std::string restored = resumeGame(stored); // empty if the record is damaged
    // Both texts are equal unless the record contained no round yet, and resumeGame has dealt one. A replay must not show that.
    const bool showsStoredRound = isReplay && !restored.empty();
    return messageText(reply, showsStoredRound ? stored : restored);
}

// Restores the round in the text of a match record. Returns the text of the restored round, or an empty one if the record is damaged.
std::string Server::resumeGame(const std::string &content) {
    const StoredRound record = StoredRound::parse(content);
    if (!record.error.empty()) {
        Debug::LogError("the match record cannot be played back: ", record.error);
        return {};
    }
    resuming = true;
    resumeEnd = false;
    const std::shared_ptr<BattleDataInfo> matchRecord = context().battle().Data;
    setUpMatch(record.mjType, 0, false);
    if (matchRecord)
        matchRecord->singleGameModeType = record.mode;
    context().onModeResumed(record.mode);
    if (record.wall.empty()) { // the game server knows the match, but its first round was never dealt
        Debug::LogWarning("table server: the match record contains no round yet");
        renew(true);
        return matchRecord ? matchRecord->ToString() : "";
    }
    numRound = record.numRound;
    numDealer = record.numDealer;
    startDealer = record.startDealer;
    for (std::size_t i = 0; i < 4; ++i)
        record.players[i].applyTo(player[i]);
    if (matchRecord) { // the human's statistics of the earlier rounds
        Stat &humanStat = player[0].stat;
        humanStat.Ron = matchRecord->Ron;
        humanStat.Tsumo = matchRecord->Tsumo;
        humanStat.Lose = matchRecord->Lose;
        humanStat.fanRecord = matchRecord->fanRecord;
        humanStat.patternRecord = matchRecord->patternRecord;
    }
    deck.importByte(record.wall);
    renew(false);
    for (std::size_t i = 0; i < 4; ++i) {
        record.players[i].applyTo(player[i]); // again, because renew has paid for the dealt flowers, which these points already include
        if (record.willAgari)
            player[i].aiWillAgari = (*record.willAgari)[i];
        if (record.stunThreshold)
            player[i].aiStunThreshold = (*record.stunThreshold)[i];
        player[i].aiCheckStun();
    }
    if (record.playerTimer >= 0)
        player[0].playerTimer = record.playerTimer;
    return content;
}

// Called when the stored messages of a round are damaged. The round then begins again with another wall.
bool Server::redealRound() {
    BattleDataInfo *record = context().battle().Data.get();
    if (!record)
        return false;
    if (!record->playersAtDeal.empty()) // the result of the round is already in the points
        record->players = std::exchange(record->playersAtDeal, {});
    deck.setDeckType(record->mjType);
    deck.shuffle(GetSeed(true));
    record->lastGame.ordering = deck.exportByte();
    record->lastGame.playerActions.clear();
    if (!StoredRound::parse(record->ToString()).error.empty())
        return false;
    context().saveResume();
    context().saveBackup();
    return true;
}

// Called when all stored messages have been handled. From now on, the computer players decide by themselves. `continuesTurn` is only
// false for a replay without messages: there is nothing to watch, so the turn player does nothing.
void Server::continueAfterPlayback(bool continuesTurn) {
    resumeEnd = true;
    if (gameFinish)
        return;
    if (waiting_someone) {
        if (!isKaning) { // during a playback, discardTile does not set the discarder's answer
            tp().action = ACTION::CANCEL;
            tp().actionExt = 0;
        }
        for (Player &seat : player) {
            if (!seat.isCPU || &seat == &tp() || seat.action != ACTION::UNKNOWN)
                continue;
            if (isEighthFlowerOffered())
                offerFlowerWin(seat);
            else if (isKaning)
                answerKanFor(seat);
            else
                answerDiscardFor(seat);
        }
    } else if (continuesTurn && gameStart && tp().isCPU) {
        if (flowerWinChance)
            offerFlowerWin(tp());
        else if (!readyToDraw) // otherwise, the seat acts after its draw
            AIThinkNow = true;
    }
}

// In the tutorial, and for developers, some tiles are fixed in advance: the hands, and the next tiles from both ends of the wall. Moves
// them to their places in the shuffled wall.
void Server::deckPreset() {
    const PresetWall *wall = context().tutorial() ? &kTutorial : nullptr;
    for (const PresetWall &each : kPresets)
        if (preset && !wall && each.code == deckPresetCode)
            wall = &each;
    if (!wall)
        return;
    std::array<int, 34> usedCopies{}; // by kind, so that each tile is taken only once
    std::vector<int> front, back;
    parseTenhou(wall->front, front, usedCopies);
    parseTenhou(wall->back, back, usedCopies);
    std::array<std::vector<int>, 4> hands;
    for (std::size_t position = 0; position < 4; ++position)
        parseTenhou(wall->hands[position], hands[position], usedCopies);
    const int handSize = deck.MAX_hand - 1;
    const auto putIntoWall = [this](const std::vector<int> &tiles, int index, int step) {
        for (const int tile : tiles) {
            deck.swap(index, tile);
            index += step;
        }
    };
    for (int position = 0; position < 4; ++position)
        putIntoWall(hands[position], position * handSize, 1);
    putIntoWall(front, 4 * handSize, 1);
    putIntoWall(back, deck.MAX_numtile - 1, -1);
}

void Server::parseTenhou(std::string_view st, std::vector<int> &output, std::array<int, 34> &c) {
    ::parseTenhou(st, output, c);
}
