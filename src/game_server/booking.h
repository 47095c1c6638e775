// A match from its announcement to its result. A result counts once, for the match that the player announced.
#pragma once

#include "data/records/finished_match.h"
#include "game_server/call.h"

struct AnnouncedMatch {
    std::int32_t type = 0, variant = 0; // SingleGameModeType and MJ_TYPE
    std::int32_t event = -1;            // season, tournament or special event
};

void announce(Call &call, const AnnouncedMatch &match);
std::optional<AnnouncedMatch> announced(Call &call);

// What the game uploads of a finished match.
struct MatchReport {
    SinglePlayResult result;
    std::int32_t event = -1, hints = 0, otherHints = 0;
    static std::optional<MatchReport> read(std::string_view line);
};
Answer bookReport(Call &call);
