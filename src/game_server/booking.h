// A match from its announcement to its result. A result counts once, for the match that the player announced.
#pragma once

#include "data/records/game_mode.h"
#include "game_server/call.h"

struct AnnouncedMatch {
    SingleGameModeType type = SingleGameModeType::Free;
    MJ_TYPE variant = MJ_TYPE::Korvane;
    std::int32_t event = -1; // season, tournament or special event
};

void announce(Call &call, const AnnouncedMatch &match);
std::optional<AnnouncedMatch> announced(Call &call);
// Whether this device has announced the match already and told no result: the answer was lost, and nothing is due again.
// Without an event, the one that was found for it then.
bool isAnnounced(Call &call, const AnnouncedMatch &match);

Answer bookReport(Call &call); // what the game uploads of a finished match
