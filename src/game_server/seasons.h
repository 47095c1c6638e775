// The season matches of the rule variants: one event type each, and a new season whenever the calendar says so.
#pragma once

#include "game_server/call.h"

std::int32_t seasonType(MJ_TYPE variant); // 0: none
// The one that runs, else the last one that was played; -1 for none.
std::int32_t shownSeason(Call &call, MJ_TYPE variant);
// The one that a match may join: it runs, or the player's list says so. -1 for none.
std::int32_t openSeason(Call &call, MJ_TYPE variant);
// As 1700 tells it; `later` counts the seasons from the current one on.
std::string seasonRow(Call &call, std::int32_t type, std::int32_t later);
