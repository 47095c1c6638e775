// What a player has reached in a special event: the points of the game just played, or, once enough games are there, the
// best total of the last ones.
#pragma once

#include <string>

struct SpecialEventPoints {
    bool isTotal = false;
    std::string text;
};
// record: the player's row before this game, joined by ";"; setting: the event's, whose second number tells how many games
// make a total.
SpecialEventPoints specialEventPoints(const std::string &record, const std::string &setting, float points);
