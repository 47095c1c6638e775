// ReplyHandler: what the game stores when the server has accepted a request, for example the new balance after a purchase.
#pragma once

#include "connection/api_result.h"
#include "data/records/game_mode.h"
#include "data/records/period.h"
#include "rules/tile.h"

#include <string>
#include <vector>

// The fields of a request's payload. Replies do not repeat them, but handlers need them to know what was asked.
class RequestFields {
public:
    RequestFields(std::string payload);
    std::int32_t number(std::size_t index, std::int32_t defaultValue = 0) const;
    GameMode mode(std::size_t index) const { return static_cast<GameMode>(number(index)); }
    MJ_TYPE variant(std::size_t index) const { return static_cast<MJ_TYPE>(number(index)); }
    Period period(std::size_t index) const { return static_cast<Period>(number(index)); }
    const std::string &text(std::size_t index) const; // empty if there is no such field
    const std::string &payload() const { return payload_; }

private:
    std::string payload_;
    std::vector<std::string> fields_;
};

struct ReplyHandler {
    using Function = void (*)(API_Result &result, const RequestFields &fields);
    APIRequestFunc func;
    Function onSuccess = nullptr;
    // With API_KRV2::VirtualAPI, a request without a reply counts as a success, and this function runs instead of onSuccess.
    Function onMockedSuccess = nullptr;
    bool canBeMocked = true;
};
// Returns a handler without functions if nothing is stored from the replies to this request.
const ReplyHandler &replyHandlerOf(APIRequestFunc func);

// Returns whether the request charges the player or pays a reward. If its reply is lost, the game has to sign in again to
// learn the player's balances.
bool changesBalance(APIRequestFunc func);
