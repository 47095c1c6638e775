// What a finished match brings to the player's missions.
#pragma once

#include "data/records/missions.h"
#include "table/record/battle_data_info.h"

// What the server is told, in this order; nothing: the mission stays as it is. It stands at `freq`; `level` is the player's in
// this mode and variant.
std::vector<std::int32_t> missionProgress(const db_shr_mission &mission, std::int32_t freq, std::int32_t level, const BattleDataInfo &match);
// The count as the player reads it.
std::string missionLine(const db_shr_mission &mission, std::int32_t count);
