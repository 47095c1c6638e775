// ApiHelpers: the line to the game server by hand: another server for all calls that follow.
// MultiRequests: calls by their numbers, one after the other, with one answer for all of them.
#pragma once

#include "calls/call_codes.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

class ApiHelpers {
public:
    static void Config(const std::string &ip, int port, double timeout);
    static void Config_LocalHost();
    static void Config_DevMachine();
    static void Config_FriendLobby();
    static void LogString(const std::vector<std::string> &strings); // never a password, a session key or a save
    // For the end of a batch that took over an account by a transfer code, on the login scene.
    static void TransferCodeLoginCallback(bool success);
};

// A tool overrides the hub, which knows no call by itself.
class MultiRequests {
public:
    using OnSuccess = std::function<void()>;
    using OnFail = std::function<void(APIRequestFunc request, APIError error)>;
    using RequestLog = std::vector<std::pair<APIRequestFunc, bool>>; // each once; true: done

    virtual ~MultiRequests() = default;
    void StartMultiRequests(const OnSuccess &success, const OnFail &fail, const std::vector<APIRequestFunc> &requests);

protected:
    void ProcessMultiRequests(const OnSuccess &success, const OnFail &fail, RequestLog log);
    virtual void MultiRequestHub(APIRequestFunc request, const OnSuccess &success, const OnFail &fail);
};
