// PlayingContext: connects the table server or the table client with the rest of the program: the settings, the selected game,
// the files of the match record and the voices. Each of the two has its own context and therefore its own random numbers.
#pragma once

#include "foundation/core/user_setting_save.h"
#include "table/engine/table_context.h"

class Playing;

// Returns the player's settings for the look of the table. A tournament can replace the choice of the tiles.
UserSettingSave tableAppearance();

class PlayingContext : public TableContext {
public:
    PlayingContext(Playing &table, bool playsVoices) : table_(table), playsVoices_(playsVoices) {}

    BattleData &battle() const override;
    void saveResume() override;
    void saveBackup() override;
    void loadMatchRecord(bool fromBugReport) override;

    TableMode tableMode() const override;
    bool timeMode() const override;
    bool IsTV() const override;
    std::optional<Event> event() const override;
    std::optional<int> eventStartRound(MJ_TYPE variant) const override;
    void onModeResumed(SingleGameModeType mode) override;
    int wallSeed(int idSum) override;
    void playVoice(SexEnum sex, VOICE voice) override;
    int humanLevel() const override { return levelWithoutRecord; }
    std::string humanName() const override;
    std::string computerName() override;
    void writeLog(std::string_view line) override;
    int gameCounter() const override;
    bool showReplayGesture(std::function<void()> then) override;

    // Makes matches repeatable: the same seed gives the same walls and random numbers.
    void useFixedSeed(int seed);
    int levelWithoutRecord = 0; // the human's level if there is no match record

private:
    int fixedSeed_ = -1; // -1 if the seeds are not fixed
    Playing &table_;
    bool playsVoices_;
    int dealCount_ = 0; // since the start with a fixed seed
};
