// AccountClient: sends requests to a game server in the name of one account.
#pragma once

#include "calls/api_request.h"
#include "calls/scrambler.h"
#include "engine/platform/network.h"
#include "foundation/core/build_settings.h"

#include <stdexcept>
#include <string>

struct CallError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct ServerReply {
    APIError error = APIError::NoError;
    std::string payload; // or the text of the error
    std::string text;    // the whole reply
};

class AccountClient {
public:
    // Without signIn() or signUp(), requests are sent without an account.
    AccountClient(TcpTarget server, const BuildSettings &settings);

    // Sends a request and waits for the reply. Throws a CallError if none arrives.
    ServerReply call(APIRequestFunc func, const std::string &payload = {});
    // Returns the payload of the reply. Also throws a CallError if the server replies with an error.
    std::string fetchPayload(APIRequestFunc func, const std::string &payload = {});

    void signIn(std::int32_t id, const std::string &password);
    // Creates an account. Returns false if the name is taken or not allowed.
    bool signUp(const std::string &name);
    bool hasAccount() const { return id_ > 0; }
    std::int32_t id() const { return id_; }
    const std::string &password() const { return password_; }
    const std::string &name() const { return name_; }

private:
    std::string exchange(const std::string &request);
    void applyProfile(const std::string &profile);

    TcpTarget server_;
    std::string version_;
    Scrambler scrambler_;
    SeededRandom random_ = SeededRandom::fromDevice();
    std::int32_t id_ = -1;
    std::string password_, session_ = "0", name_;
};
