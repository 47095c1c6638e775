// Plays whole matches of four computer seats, by the engine alone or with the mirror beside it, and tells about them. What
// the first seat has done can be uploaded like a player's own match.
#pragma once

#include "table/record/battle_data_info.h"

#include <functional>
#include <iosfwd>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

class Server;

struct MatchOrder {
    MJ_TYPE variant = MJ_TYPE::Korvane;
    int seed = 0;
    std::optional<int> startDealer;
    int level = 1;
    int playerId = 0; // of the first seat, and its name
    std::string name = "Player";
    SingleGameModeType mode = SingleGameModeType::Free;
    bool mirror = false;
    std::ostream *hands = nullptr; // a line for each hand and one for the match
    std::ostream *log = nullptr;   // the protocol, a message a line
    std::function<void()> beforeStep, afterStep;
    std::function<void(const BattleDataInfo &record, const std::string &ending)> handEnded;
};

// A match that cannot go on, loses points, or is seen differently by its two sides.
struct MatchError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct PlayedMatch {
    int hands = 0;
    std::shared_ptr<BattleDataInfo> record; // as the table leaves it for the upload
    // The biggest hand that the first seat won, with the record up to it; none: it won nothing.
    struct Hand {
        int fan = 0, pattern = 0;
        std::shared_ptr<const BattleDataInfo> record;
    };
    std::optional<Hand> best;
};
PlayedMatch playMatch(const MatchOrder &order);

// How a hand ended: who won, with which patterns and fan, and what everybody has now.
std::string endingOf(const Server &server);
