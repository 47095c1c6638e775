// TableContext: what a table needs from the program around it. Every function has a default, so that a table can also run on
// its own: without event or tutorial, and with a match record that is only kept in memory.
#pragma once

#include "data/records/game_mode.h"
#include "rules/rules_context.h"
#include "table/record/battle_data.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

class TableContext : public RulesContext {
public:
    // The match record that the table server fills.
    virtual BattleData &battle() const { return record_; }
    virtual void saveResume() {} // saves the match record, so that the match can be resumed
    virtual void saveBackup() {}
    virtual void loadMatchRecord(bool fromBugReport) { (void)fromBugReport; } // before a match is resumed

    // The human, as stored in the match record.
    std::optional<Human> human() const override;

    // Returns the seed for the next wall: by default the current time plus `idSum`, the sum of the seats' ids.
    virtual int wallSeed(int idSum);
    // The seat that deals first; without a value it is chosen at random.
    virtual std::optional<int> firstDealer() const { return {}; }
    // Random numbers for everything except the wall: the first dealer and the decisions of the computer players.
    Random &random() override { return random_; }
    void seedRandom(std::uint64_t seed) { random_ = SeededRandom(seed); }

    // The round with which a match of the current event starts: each match of a tournament is played in the next wind.
    virtual std::optional<int> eventStartRound(MJ_TYPE) const { return {}; }
    // Called when a match is resumed, with the mode in which it was played.
    virtual void onModeResumed(SingleGameModeType) {}

    // --- For the players of a match that has no match record yet.
    virtual int humanLevel() const { return 0; }
    virtual std::string humanName() const { return "Player"; }
    virtual std::string computerName() { return "Computer"; }

    virtual void writeLog(std::string_view) {}
    virtual int gameCounter() const { return 0; }                           // how many matches this device has played; for the log
    virtual void onMessageSent(std::string_view message) { (void)message; } // by the table server
    // In a replay, shows how the winner's finger reveals the winning tile, and then calls `onDone`. Returns false if there is
    // nothing to show: then `onDone` is not called.
    virtual bool showReplayGesture(std::function<void()> onDone) {
        (void)onDone;
        return false;
    }

private:
    mutable BattleData record_;
    SeededRandom random_ = SeededRandom::fromDevice();
};
