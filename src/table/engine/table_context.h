// TableContext: what a table asks of the program around it. Everything has an answer of its own, so that a table can
// play without one: no event, no tutorial, and a record that is kept in memory only.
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
    // The match record that the table fills. Others than the program's own are not written to files.
    virtual BattleData &battle() const { return record_; }
    virtual void saveResume() {}
    virtual void saveBackup() {}
    virtual void loadRecord(bool fromBugReport) { (void)fromBugReport; } // before a hand is resumed

    // The human as the match record has him.
    std::optional<User> user() const override;

    // The seed of the next wall; `idSum` is that of the seats.
    virtual int wallSeed(int idSum);
    // Who deals first, by seat; otherwise chance decides.
    virtual std::optional<int> firstDealer() const { return {}; }
    // Chance for the seats' set-up, the first dealer and the computer players.
    Random &random() override { return random_; }
    void seedRandom(std::uint64_t seed) { random_ = SeededRandom(seed); }

    // The round in which a match of the chosen event starts: each game of a tournament is played in its next wind.
    virtual std::optional<int> eventRound(MJ_TYPE) const { return {}; }
    // A resumed record names the mode of its match: the choice in hand and the clock follow it.
    virtual void modeResumed(SingleGameModeType) {}

    virtual int humanLevel() const { return 0; } // of a player without a match record
    virtual std::string humanName() const { return "Player"; } // the same one's
    virtual std::string computerName() { return "Computer"; }
    virtual void writeLog(std::string_view) {} // a line for the game's log
    virtual int gameCounter() const { return 0; } // of this device, for the line of each hand
    virtual void told(std::string_view message) { (void)message; } // what the engine has answered or told all
    // A replay shows how the winner's finger draws before it wins. False: nothing is shown, go on at once.
    virtual bool showReplayGesture(std::function<void()> then) { (void)then; return false; }

private:
    mutable BattleData record_;
    SeededRandom random_ = SeededRandom::fromDevice();
};
