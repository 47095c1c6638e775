// What a finished match brings to the player's missions.
#pragma once

#include "data/records/missions.h"
#include "table/record/battle_data_info.h"

struct MissionProgress {
    std::vector<std::int32_t> counts; // what the server is told, in this order; nothing: the mission stays as it is
    std::string label;                // of the line that the player reads: a key
    const char *separator = " : ";
    std::int32_t shown = 0;
    bool isDescribed = false; // the mission's own text stands in the label's place
};

// The mission stands at `freq`; `level` is the player's in this mode and variant.
MissionProgress missionProgress(const db_shr_mission &mission, std::int32_t freq, std::int32_t level, const BattleDataInfo &match);
