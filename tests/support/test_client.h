// TestClient: a player on another device, who sends requests to the game server without running the game.
#pragma once

#include "calls/api_request.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/string_extension.h"
#include "tests/support/blocking_call.h"

class TestClient {
public:
    // Creates a new account.
    TestClient(int serverPort, const std::string &name) : serverPort_(serverPort) {
        const std::string newAccount = accountText("-1", "");
        signIn(StringExtension::split(callAs(newAccount, APIRequestFunc::CreatePlayer, StringExtension::UTF8Encode(name) + "#Linux#PC#" + name), ";"));
    }
    // Signs in as an existing player, as a second device would: with a transfer code, which gives this device its own password.
    TestClient(int serverPort, const std::string &playerId, const std::string &password) : serverPort_(serverPort) {
        const std::string firstDevice = accountText(playerId, password);
        const std::string code = StringExtension::split(callAs(firstDevice, APIRequestFunc::NewTransferCode, ""), ";")[0];
        signIn(StringExtension::split(callAs(firstDevice, APIRequestFunc::UseTransferCodeGetLogin, code), ","));
        call(APIRequestFunc::Login);
    }

    // Sends a request and returns the data of the reply, or an empty text if the server replies with an error.
    std::string call(APIRequestFunc func, const std::string &payload = {}) { return callAs(account_, func, payload); }

    std::string id;

private:
    // The first part of a request: the version, the player's id and password, and the session.
    static std::string accountText(const std::string &playerId, const std::string &password) { return "2.00640#" + playerId + "#" + password + "#0"; }
    void signIn(const std::vector<std::string> &idAndPassword) {
        id = idAndPassword[0];
        account_ = accountText(id, idAndPassword.at(1));
    }
    std::string callAs(const std::string &account, APIRequestFunc func, const std::string &payload) {
        const std::string request = account + "$" + fieldText(func) + "$" + payload;
        const auto replyParts = StringExtension::split(callAndWait(serverPort_, scrambler_, random_, request), "$");
        return replyParts[0] == "1" && replyParts.size() > 2 ? replyParts[2] : "";
    }

    int serverPort_;
    std::string account_;
    Scrambler scrambler_{BuildSettings::fromFile(ASSETS "settings.txt")};
    SeededRandom random_{1};
};
