// What a match brings beside its result: the player's best hand and the missions that it has moved. It is worked out and
// written down before the result is sent. Then the missions follow: first those of the day, then the achievements, each
// type in one batch.
#include "data/data_root.h"
#include "data/player_data.h"
#include "data/records/match_result.h"
#include "data/store/after_match.h"
#include "foundation/ui/loading_box.h"
#include "results/mission_progress.h"
#include "results/ui_finish_game.h"

#include <algorithm>

namespace {

// The level that the match leads to.
std::int32_t levelAfterMatch(const BattleDataInfo &played) {
    db_ply_record record = *PlayerData::Share->GetRecord(DataRoot::Share->GameMode, DataRoot::Share->MJType);
    applyMatch(record, played);
    return record.Level;
}

} // namespace

void UI_FinishGame::saveUnsentData() {
    const BattleDataInfo &played = *match();
    const std::int32_t level = levelAfterMatch(played);
    AfterMatch due = AfterMatch::create(*PlayerData::Share, played.GameStartTime);
    due.isOver = true;
    due.over = DateTimeWithZoneHK::Now();
    displayedMissions_.clear();
    for (const MissionType type : {MissionType::DailyMission, MissionType::Achievement})
        for (const auto &definition : db_shr_mission::Get(static_cast<int>(type), played.mjType, true)) {
            const auto mission = PlayerData::Share->findOrStartMission(type, definition);
            if (!mission || mission->Completed != 0 || definition->RequireFreq <= 0 || mission->Freq >= definition->RequireFreq)
                continue;
            const std::vector<std::int32_t> counts = missionProgress(*definition, mission->Freq, level, played);
            if (counts.empty())
                continue;
            due.missions.push_back({static_cast<int>(type), mission->MissionID, mission->Freq, counts});
            if (type == MissionType::DailyMission && missionKind(definition->ContentType).texts[0].progressKey)
                displayedMissions_.emplace_back(definition, counts.front());
        }
    due.save();
    unsentMissions_ = std::move(due.missions);
}

std::string UI_FinishGame::missionLines() const {
    std::string lines;
    for (const auto &[definition, count] : displayedMissions_)
        lines += "\n " + missionLine(*definition, count);
    return lines;
}

void UI_FinishGame::UpdateMissionProgress() {
    std::vector<ServerCall> updates;
    for (const MovedMission &next : unsentMissions_)
        if (next.type == unsentMissions_.front().type)
            for (const std::int32_t count : next.counts)
                updates.push_back(ConnectionCalls::ConnectServer_UpdateMission_(next.type, next.id, count));
    if (!updates.empty()) {
        std::erase_if(unsentMissions_, [type = unsentMissions_.front().type](const MovedMission &sent) { return sent.type == type; });
        return ConnectionManager::Share->SetConnectionMethod(std::move(updates), ServerCallback(this, &UI_FinishGame::MissionClean_CallBack));
    }
    AfterMatch::remove(PlayerData::Share->CurrentSave.PlayerId);
    UI_LoadingBox::Share->Close();
    ShowContinueBox();
}

void UI_FinishGame::MissionClean_CallBack(bool success) {
    if (success)
        UpdateMissionProgress();
    else
        leaveAfterError(); // the menu sends what is left
}
