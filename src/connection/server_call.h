// ServerCall: one request to the game server, ready to be put into a batch. A call can run several times: it creates its
// payload anew each time. ConnectionCalls creates the calls, and reply_handler.cpp says what the game stores from each reply.
#pragma once

#include "calls/api_request.h"
#include "connection/api_result.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

struct PlayerSave;

struct ServerCall {
    APIRequestFunc func = APIRequestFunc::Unknown;
    std::function<std::string()> payload; // called when the request is sent
    // Both can be empty. onSuccess runs after the request's ReplyHandler, which stores the reply.
    std::function<void(API_Result &)> onSuccess = nullptr;
    std::function<void(API_Result &)> onError = nullptr; // also if no reply came; can turn the result into a success
    double timeout = 0;                                  // in seconds; 0 means API_KRV2::Timeout
    std::vector<APIError> expectedErrors = {};           // the batch's callback handles these, so no error box opens
    std::shared_ptr<const PlayerSave> account = nullptr; // signs in with this account; nullptr: with the current player's

    template <class... Fields>
    static ServerCall with(APIRequestFunc func, const Fields &...fields) {
        return {func, [payload = joinPayload(fields...)] { return payload; }};
    }
};
