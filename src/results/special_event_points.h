// The points that a player sees after a match of a special event.
#pragma once

#include <string>

struct SpecialEventPoints {
    bool isTotal = false; // whether the text is the best total of several matches, not the points of a single one
    std::string text;
};
// Returns the points of the match or, if the player has played enough matches for a total, the best total so far.
// record: the player's record for the event before this match, with its fields separated by ";".
// setting: the setting of the event, separated by ",". Its second number says how many matches make a total.
SpecialEventPoints specialEventPoints(const std::string &record, const std::string &setting, float points);
