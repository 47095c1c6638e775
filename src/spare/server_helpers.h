// ApiHelpers: functions with which developers select another game server.
// MultiRequests: sends several requests one after the other and calls one callback at the end.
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
    static void LogString(const std::vector<std::string> &strings); // do not log passwords, session keys or save files
    // A callback for requests that sign in with a transfer code. In the login scene, it shows a message after a success.
    static void TransferCodeLoginCallback(bool success);
};

// Derived classes override MultiRequestHub(), which sends one request. The version here rejects all requests.
class MultiRequests {
public:
    using OnSuccess = std::function<void()>;
    using OnFail = std::function<void(APIRequestFunc request, APIError error)>;
    using RequestLog = std::vector<std::pair<APIRequestFunc, bool>>; // each request once, and whether it has been sent

    virtual ~MultiRequests() = default;
    void StartMultiRequests(const OnSuccess &success, const OnFail &fail, const std::vector<APIRequestFunc> &requests);

protected:
    void ProcessMultiRequests(const OnSuccess &success, const OnFail &fail, RequestLog log);
    virtual void MultiRequestHub(APIRequestFunc request, const OnSuccess &success, const OnFail &fail);
};
