// ServerCall: one request to the game server, as screens put it into a batch. It may be run any number of times: what it
// sends and what a success changes is worked out when it runs. The calls by their names are in connection_calls.h, what
// each of them stores in call_table.cpp.
#pragma once

#include "calls/api_request.h"
#include "connection/api_result.h"
#include "data/records/game_mode.h"
#include "data/records/period.h"
#include "rules/tile.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// A call's own arguments, for whoever reads its reply.
class CallFields {
public:
    CallFields(std::string payload);
    std::int32_t number(std::size_t index, std::int32_t missing = 0) const;
    GameMode mode(std::size_t index) const { return static_cast<GameMode>(number(index)); }
    MJ_TYPE variant(std::size_t index) const { return static_cast<MJ_TYPE>(number(index)); }
    Period period(std::size_t index) const { return static_cast<Period>(number(index)); }
    const std::string &text(std::size_t index) const;
    const std::string &payload() const { return payload_; }

private:
    std::string payload_;
    std::vector<std::string> fields_;
};

struct PlayerSave;

struct ServerCall {
    APIRequestFunc func = APIRequestFunc::Unknown;
    std::function<std::string()> payload; // made when it runs
    // Beside what the call table stores; none for most calls.
    std::function<void(API_Result &)> succeeded = nullptr;
    std::function<void(API_Result &)> refused = nullptr; // or left without an answer: may turn that into a success
    double timeout = 0;                                  // seconds; 0: as long as all others
    std::vector<APIError> expected = {};                 // refusals that the batch's callback answers: nobody else tells them
    std::shared_ptr<const PlayerSave> account = nullptr; // in whose name; none: the player's

    template <class... Fields>
    static ServerCall with(APIRequestFunc func, const Fields &...fields) {
        return {func, [payload = joinPayload(fields...)] { return payload; }};
    }
};

// What the table says of a call: what a success changes, and what the offline mock answers.
struct CallRow {
    using Store = void (*)(API_Result &result, const CallFields &fields);
    APIRequestFunc func;
    Store succeeded = nullptr, offline = nullptr;
    bool mayBeMocked = true;
};
// The row of a call; an empty one for those that store nothing.
const CallRow &rowOf(APIRequestFunc func);
// Whether it charges the player or pays him: without its answer, only a new sign-in tells what he has.
bool isPayment(APIRequestFunc func);
