// Tournaments and special events: who has entered, how often he has played, and the groups of four that some are played in.
#pragma once

#include "game_server/call.h"

// Of the special event that runs now. Counts the game that is about to be played, and returns the event; -1: none runs, the
// player is not invited or has played all his games.
std::int32_t joinSpecialEvent(Call &call);
void bookSpecialEvent(Call &call, std::int32_t event, std::int32_t score);

// A player's entry into an event.
void countGame(Call &call, std::int32_t event, bool isForGroups);
std::int32_t gamesPlayed(Call &call, std::int32_t event);
bool hasGivenCode(Call &call, std::int32_t event);
Answer giveCode(Call &call, std::int32_t event, std::string_view rightCode);

// Groups fill up in the order of the first match and are ranked by the sum of their players' best totals. Nobody chooses his
// group: a total below 0 takes nothing from the others.
struct EventGroup {
    std::int32_t number = 0; // 0: none
    std::string total = "0", stamp = "0";
    HexName name() const { return HexName::of("#" + std::to_string(number)); }
};
void bookGroup(Call &call, std::int32_t event); // after each score of one of its players
std::vector<EventGroup> rankedGroups(Call &call, std::int32_t event);
EventGroup ownGroup(Call &call, std::int32_t event);
std::string groupPlace(Call &call, std::int32_t event);
