// simulateMatch: plays whole matches of four computer players without a screen and checks them. The match record can be
// uploaded as if the first seat were a real player.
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

struct SimulationOptions {
    MJ_TYPE variant = MJ_TYPE::Korvane;
    int seed = 0;
    std::optional<int> startDealer;
    int level = 1;
    int playerId = 0;            // of the first seat
    std::string name = "Player"; // of the first seat
    SingleGameModeType mode = SingleGameModeType::Free;
    bool withClient = false;            // also run a table client and compare it with the table server
    std::ostream *resultLog = nullptr;  // receives a line for each round and one for the match
    std::ostream *messageLog = nullptr; // receives the messages of the table server, one in each line
    std::function<void()> beforeStep, afterStep;
    std::function<void(const BattleDataInfo &record, const std::string &result)> onRoundEnd;
};

// Thrown if
// - the match does not continue, its points do not add up, or two seats disagree about their debt or still have one at the end;
// - a seat changes a hand that it has declared ready, has the wrong bonus for it, or has locked tiles without a claim;
// - a seat is wrong about what has happened in the round, which would change the patterns of a win: for example, whether the wall is empty, or
//   whether anybody has made a meld or has flowers;
// - the table client differs from the table server, during a round or in what it tells the player afterwards;
// - the match record is saved too late, or has wrong points, places, wins or losses, or the game server would reject the result.
struct MatchError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct SimulatedMatch {
    int rounds = 0;
    std::shared_ptr<BattleDataInfo> record; // ready for the upload
    struct Hand {
        int fan = 0, pattern = 0;
        std::shared_ptr<const BattleDataInfo> record; // as it was after this round
    };
    std::optional<Hand> best; // the hand with the most fan with which the first seat has won
};
SimulatedMatch simulateMatch(const SimulationOptions &options);

// Returns the result of a round as text: the winners with their patterns and fan, and everybody's points.
std::string roundResultText(const Server &server);
