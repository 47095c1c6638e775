#include "frontend/last_match.h"

#include "connection/connection_manager.h"
#include "data/player_data.h"
#include "data/store/after_match.h"

#include <algorithm>

namespace {

// Nothing is counted twice: what stands elsewhere by now was told already, or has gone on since.
bool isStillDue(const MovedMission &moved, const AfterMatch &match) {
    const auto type = static_cast<MissionType>(moved.type);
    if (type == MissionType::DailyMission && match.over.date() != DateTimeWithZoneHK::Now().date())
        return false;
    const auto definition = db_shr_mission::GetByMissionID(moved.id);
    const auto mission = definition ? PlayerData::Share->findOrStartMission(type, definition) : nullptr;
    if (!mission || mission->Completed != 0 || moved.counts.empty() || mission->Freq == moved.counts.back())
        return false;
    return mission->Freq == moved.before || std::ranges::find(moved.counts, mission->Freq) != moved.counts.end();
}

} // namespace

void reportLastMatch() {
    const PlayerData *player = PlayerData::Share;
    const auto match = player && player->haveuserid() && ConnectionManager::Share ? AfterMatch::load(player->CurrentSave.PlayerId) : std::nullopt;
    if (!match)
        return;
    if (!match->isOver)
        return AfterMatch::remove(match->player); // it will not be played on
    std::vector<ServerCall> calls;
    for (const MovedMission &moved : match->missions)
        if (isStillDue(moved, *match))
            for (const std::int32_t count : moved.counts)
                calls.push_back(ConnectionCalls::ConnectServer_UpdateMission_(moved.type, moved.id, count));
    if (const auto &hand = match->hand) // last: a refusal ends the calls
        calls.push_back(ConnectionCalls::ConnectServer_Insert_FanRank_Record_(static_cast<MJ_TYPE>(hand->variant), HexName::fromHex(hand->name), hand->fan, hand->pattern, hand->replay));
    ConnectionManager::Share->SetConnectionMethod_Quiet(std::move(calls), ServerCallback([id = match->player](bool success) {
        if (success || ConnectionManager::Share->result->Result == ResultEnum::Fail)
            AfterMatch::remove(id); // a refusal stays one
    }));
}
