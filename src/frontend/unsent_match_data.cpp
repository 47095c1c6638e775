#include "frontend/unsent_match_data.h"

#include "connection/connection_manager.h"
#include "data/player_data.h"
#include "data/store/after_match.h"

#include <algorithm>

namespace {

// Returns whether the server still needs the mission's progress from this match, which can consist of several counts. It does if
// it has the progress from before the match, or only some of the new counts. Otherwise it has all of them, or a later match has
// changed the progress, and sending the counts again would be wrong.
bool shouldSend(const MovedMission &moved, const AfterMatch &match) {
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

// AfterMatch is a file with what the server still has to get after a match: the new progress of the missions that the match has
// moved forward (`counts`, one number or several that are sent in this order), and the player's best hand for the ranking. It is
// sent when the menu opens or the next match starts. A match that is not over by then has been abandoned.
void sendUnsentMatchData() {
    const PlayerData *player = PlayerData::Share;
    if (!player || !player->haveuserid() || !ConnectionManager::Share)
        return;
    const auto match = AfterMatch::load(player->CurrentSave.PlayerId);
    if (!match)
        return;
    if (!match->isOver)
        return AfterMatch::remove(match->player);
    std::vector<ServerCall> calls;
    for (const MovedMission &moved : match->missions)
        if (shouldSend(moved, *match))
            for (const std::int32_t count : moved.counts)
                calls.push_back(ConnectionCalls::ConnectServer_UpdateMission_(moved.type, moved.id, count));
    if (const auto &hand = match->hand) // last, because an error skips the remaining calls
        calls.push_back(ConnectionCalls::ConnectServer_Insert_FanRank_Record_(static_cast<MJ_TYPE>(hand->variant), HexName::fromHex(hand->name), hand->fan, hand->pattern, hand->replay));
    ConnectionManager::Share->SetConnectionMethod_InBackground(std::move(calls), ServerCallback([id = match->player](bool success) {
                                                                   if (success || ConnectionManager::Share->result->Result == ResultEnum::Fail)
                                                                       AfterMatch::remove(id); // also after an error reply, because the server would reject the data again
                                                               }));
}
