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
    // Returns whether the device has already sent a request over a newer connection. Connections are numbered in the order in which the server
    // has accepted them.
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
    // Forgets the devices from which no late request can come any more, because no open connection is older than their newest one.
    void forgetDevicesBefore(std::int64_t oldestOpenConnection) {
        std::erase_if(newestConnections_, [=](const auto &entry) { return entry.second <= oldestOpenConnection; });
    }

private:
    // Returns what identifies the device that has sent the request. If it has no account yet, that is the request itself. Returns an empty text if
    // the request only reads something, so that it does not matter when it arrives.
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
