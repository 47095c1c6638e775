#include "results/mission_progress.h"

#include <algorithm>

namespace {

// What a mission counts, as the server numbers it.
enum Content { FanOrPattern = -1, Level = 1, FirstPlace, PatternWon, Flawless, PlaceInARow, PlaceAvoided, FanTotal, HandsWon, MatchesPlayed = 10 };

constexpr const char *kLabels = "System_Mission_FinishGame_UpdateMissionPopUpMessage_";

MissionProgress counted(std::int32_t count, const char *label, const char *separator = " : ") {
    return {{count}, kLabels + ("ContentType" + std::string(label)), separator, count};
}

// A match without dealing into a win, or so many self-drawn wins in one match.
MissionProgress flawless(const db_shr_mission &mission, std::int32_t freq, const BattleDataInfo &match) {
    if (mission.Fan == 1)
        return counted(freq + (match.Lose == 0 ? 1 : 0), "04_A");
    if (mission.Fan == 2)
        return counted(freq + (match.Tsumo >= mission.RequireFreq ? mission.RequireFreq : 0), "04_B");
    return {{freq}, {}, " : ", freq};
}

// Two counts of their own, which both start from where the mission stood.
MissionProgress fanOrPattern(const db_shr_mission &mission, std::int32_t freq, const BattleDataInfo &match) {
    MissionProgress progress;
    const auto add = [&](std::int32_t found) {
        if (found >= 1)
            progress.counts.push_back(std::min(freq + found, mission.RequireFreq));
    };
    if (mission.Fan > 0)
        add(match.getFanCount(mission.Fan));
    std::int32_t patterns = 0;
    for (const std::int32_t id : mission.Pattern)
        patterns += match.getPatternCount(id);
    add(patterns);
    return progress;
}

} // namespace

MissionProgress missionProgress(const db_shr_mission &mission, std::int32_t freq, std::int32_t level, const BattleDataInfo &match) {
    const std::int32_t place = match.GetLeading() == -1 ? 4 : match.GetLeading();
    const auto variant = static_cast<std::size_t>(match.mjType);
    switch (mission.ContentType) {
    case Level: return level >= mission.Stage ? MissionProgress{{freq + 1}, {}} : MissionProgress{};
    case FirstPlace: return match.GetLeading() == 1 ? counted(freq + 1, "02") : MissionProgress{};
    case PatternWon: {
        const std::int32_t count = freq + (variant < mission.Pattern.size() ? match.getPatternCount(mission.Pattern[variant]) : 0);
        return {{count}, {}, " : ", count, true};
    }
    case Flawless: return flawless(mission, freq, match);
    case PlaceInARow: return counted(place == mission.Fan ? freq + 1 : 0, "05");
    case PlaceAvoided: return counted(place == mission.Fan ? 0 : freq + 1, "06");
    case FanTotal: return counted(std::min(freq + match.Fan(), mission.RequireFreq), "07");
    case HandsWon: return counted(std::min(freq + match.Tsumo + match.Ron, mission.RequireFreq), "08");
    case MatchesPlayed: return counted(freq + 1, "10", " ");
    case FanOrPattern: return fanOrPattern(mission, freq, match);
    default: return {};
    }
}
