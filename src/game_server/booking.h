// A match from its announcement to its result. A result counts once, for the match that the player announced.
#pragma once

#include "game_server/call.h"

struct AnnouncedMatch {
    std::int32_t type = 0, variant = 0; // SingleGameModeType and MJ_TYPE
    std::int32_t event = -1;            // season, tournament or special event
};

void announce(Call &call, const AnnouncedMatch &match);
std::optional<AnnouncedMatch> announced(Call &call);
// Whether this device has announced the match already and told no result: the answer was lost, and nothing is due again.
// Without an event, the one that was found for it then.
bool isAnnounced(Call &call, const AnnouncedMatch &match);

Answer bookReport(Call &call); // what the game uploads of a finished match
