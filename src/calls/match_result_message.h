// MatchResultMessage: the message in which the game sends the result of a match to the game server, which then updates the
// player's balances and statistics.
//
//     0,0,1,-1;1,350,1,2,1,3,0;3,5,8;1,4,9,2,9
//
// The four groups are: mode, type, variant and event; place, points, self-drawn wins, wins from a discard, wins of others that the
// player had to pay for, and both kinds of advice used; the fan (score) of each win; the ids of all patterns in these wins.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct MatchResultMessage {
    std::int32_t mode = 0, type = -1; // `type` is sent as an empty text unless the match is single or online
    std::int32_t variant = 0, event = -1;
    std::int32_t place = -1, points = 0; // the place is -1 if the player has quit
    std::int32_t tsumo = 0, ron = 0, lose = 0;
    std::int32_t moveAdviceUsed = 0, patternAdviceUsed = 0;
    std::vector<std::int32_t> fans, patterns;

    std::string text() const;
    // Returns nothing if a group is missing or has the wrong length. Invalid numbers become -1.
    static std::optional<MatchResultMessage> parse(std::string_view text);
};
