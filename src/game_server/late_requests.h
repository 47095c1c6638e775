// LateRequests: recognises requests that arrive after a newer one of the same device.
//
// The game sends one request after the other, each over a newer connection. If a connection seems dead, the game repeats the request over another
// one. The first copy can still arrive later, even after the game's next request. The server would then take it for a new request and, for example,
// sell the same item a second time.
#pragma once

#include "game_server/accounts.h"
#include "game_server/call.h"

#include <string>
#include <unordered_map>

class LateRequests {
public:
    // Notes which connection has brought the request, and returns whether a newer one of the same device had brought another before. Connections
    // are numbered in the order in which the server has accepted them.
    bool isLate(const IncomingRequest &incoming, std::int64_t connection) {
        const std::string device = deviceOf(incoming);
        if (device.empty())
            return false;
        std::int64_t &newest = newestConnections_[device];
        if (connection < newest)
            return true;
        newest = connection;
        return false;
    }
    // Forgets the devices that have no older connections any more.
    void forgetBefore(std::int64_t oldestConnection) {
        std::erase_if(newestConnections_, [=](const auto &entry) { return entry.second <= oldestConnection; });
    }

private:
    // A device without an account is only recognised by its request. An empty text means that the request changes nothing.
    static std::string deviceOf(const IncomingRequest &incoming) {
        using enum APIRequestFunc;
        const ApiRequest &request = incoming.request;
        if (request.playerId > 0)
            return digestOf(std::to_string(request.playerId) + "#" + request.password);
        const bool createsPassword = request.func == CreatePlayer || request.func == Recover || request.func == UseTransferCodeGetLogin;
        return createsPassword ? incoming.digest : "";
    }

    std::unordered_map<std::string, std::int64_t> newestConnections_; // by device
};
