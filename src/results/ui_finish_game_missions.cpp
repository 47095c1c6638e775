// UI_FinishGame: the player's best hand and the progress of missions. They are saved in a file before the result of the match is
// sent. After the result, the missions are sent: first all daily missions, then all achievements.
#include "data/data_root.h"
#include "data/player_data.h"
#include "data/records/match_result.h"
#include "data/store/after_match.h"
#include "foundation/ui/loading_box.h"
#include "results/mission_progress.h"
#include "results/ui_finish_game.h"

#include <algorithm>

namespace {

std::int32_t levelAfterMatch(const BattleDataInfo &played) {
    db_ply_record record = *PlayerData::Share->GetRecord(DataRoot::Share->GameMode, DataRoot::Share->MJType);
    applyMatch(record, played);
    return record.Level;
}

} // namespace

// Finds the missions that the match has moved forward, and saves their new progress together with the best hand. If the game ends
// before everything has been sent, the main menu sends the rest. Freq is the progress of a mission.
void UI_FinishGame::saveUnsentData() {
    constexpr bool kIncludeAnyVariant = true; // also the missions that count in every rule variant
    const BattleDataInfo &played = *match();
    const std::int32_t level = levelAfterMatch(played);
    AfterMatch afterMatch = AfterMatch::create(*PlayerData::Share, played.GameStartTime); // contains the best hand
    afterMatch.isOver = true;
    afterMatch.over = DateTimeWithZoneHK::Now();
    displayedMissions_.clear();
    for (const MissionType type : {MissionType::DailyMission, MissionType::Achievement})
        for (const auto &definition : db_shr_mission::Get(static_cast<int>(type), played.mjType, kIncludeAnyVariant)) {
            const auto mission = PlayerData::Share->findOrStartMission(type, definition);
            const bool isOpen = mission && mission->Completed == 0 && definition->RequireFreq > 0 && mission->Freq < definition->RequireFreq;
            if (!isOpen)
                continue;
            const std::vector<std::int32_t> counts = missionProgress(*definition, mission->Freq, level, played);
            if (counts.empty())
                continue;
            afterMatch.missions.push_back({static_cast<int>(type), mission->MissionID, mission->Freq, counts});
            // The last message after a match lists the progress of daily missions that have a label for it.
            if (type == MissionType::DailyMission && missionKind(definition->ContentType).hasProgressLabel())
                displayedMissions_.emplace_back(definition, counts.front());
        }
    afterMatch.save();
    unsentMissions_ = std::move(afterMatch.missions);
}

// Sends the new progress of missions in two steps: first that of the daily missions, then that of the achievements. After each
// step, MissionClean_CallBack calls this function again. A mission can have two counts, which are sent one after the other.
void UI_FinishGame::UpdateMissionProgress() {
    if (unsentMissions_.empty()) {
        AfterMatch::remove(PlayerData::Share->CurrentSave.PlayerId);
        UI_LoadingBox::Share->Close();
        return ShowContinueBox();
    }
    const auto hasType = [type = unsentMissions_.front().type](const auto &mission) { return mission.type == type; };
    std::vector<ServerCall> updates;
    for (const auto &mission : unsentMissions_)
        if (hasType(mission))
            for (const std::int32_t count : mission.counts)
                updates.push_back(ConnectionCalls::ConnectServer_UpdateMission_(mission.type, mission.id, count));
    std::erase_if(unsentMissions_, hasType);
    ConnectionManager::Share->SetConnectionMethod(std::move(updates), ServerCallback(this, &UI_FinishGame::MissionClean_CallBack));
}

void UI_FinishGame::MissionClean_CallBack(bool success) {
    if (success)
        UpdateMissionProgress();
    else
        leaveAfterError(); // the main menu sends the remaining missions
}
