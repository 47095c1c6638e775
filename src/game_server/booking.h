// A match from its announcement to its result. A player may be in one on each of his devices; a result counts once, for the
// match that its device plays.
#pragma once

#include "data/records/game_mode.h"
#include "game_server/call.h"

struct AnnouncedMatch {
    SingleGameModeType type = SingleGameModeType::Free;
    MJ_TYPE variant = MJ_TYPE::Korvane;
    std::int32_t event = -1; // season, tournament or special event
    std::int64_t id = 0;
    std::string device = {}; // that announced it
};

void announce(Call &call, const AnnouncedMatch &match);
std::optional<AnnouncedMatch> announced(Call &call); // by this device

// When a device signs in: if it has left no match, it is asked about another device's.
void lookElsewhere(Call &call);
// Tells a device in its profile which match that is.
void tellMatch(Call &call, const std::string &device);

// Whether this device has announced the match already and told no result: the answer was lost, and nothing is due again.
// Without an event, the one that was found for it then.
bool isAnnounced(Call &call, const AnnouncedMatch &match);

Answer bookReport(Call &call); // what the game uploads of a finished match
