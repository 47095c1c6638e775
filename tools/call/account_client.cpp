#include "tools/call/account_client.h"

#include "foundation/core/string_extension.h"

#include <chrono>
#include <thread>

AccountClient::AccountClient(TcpTarget server, const BuildSettings &settings)
    : server_(std::move(server)), version_(settings.text("app.version")), scrambler_(settings) {}

// Sends a request over an encrypted connection, and returns the reply when the server has closed the connection.
std::string AccountClient::exchange(const std::string &request) {
    const TcpConnectionRef connection = Network::current().connect(server_);
    connection->send(scrambler_.EncodeStr(request, random_));
    while (connection->state() <= TcpConnection::State::Open)
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    if (connection->securityProblem() == SecurityProblem::OtherKey)
        throw CallError("the server has another key than before, so somebody else could be answering in its place; if its operator confirms "
                        "the new key, delete " +
                        server_.knownServerFile + " and try again");
    if (connection->securityProblem() == SecurityProblem::NoEncryption)
        throw CallError("the server does not encrypt, so nothing was sent to it; its version is probably too old: upgrade it");
    const std::string received = connection->receive();
    const std::string reply = received.ends_with(Scrambler::kEnd) ? scrambler_.DecodeStr(received.substr(0, received.size() - 1)) : "";
    if (reply.empty())
        throw CallError("no reply from " + server_.host + ", port " + std::to_string(server_.port) + ": " + connection->error());
    return reply;
}

// Sends a request and waits for the reply, which is "1$FUNCTION$DATA" or "2$FUNCTION$ERROR$TEXT".
ServerReply AccountClient::call(APIRequestFunc func, const std::string &payload) {
    const ApiRequest request{version_, password_, session_, id_, func, payload};
    ServerReply reply;
    reply.text = exchange(request.text());
    const auto parts = StringExtension::split(reply.text, "$");
    const auto part = [&](std::size_t index) { return index < parts.size() ? parts[index] : std::string(); };
    const bool hasFailed = parts[0] != "1";
    if (hasFailed)
        reply.error = static_cast<APIError>(StringExtension::ToInt32(part(2), 0));
    reply.payload = part(hasFailed ? 3 : 2);
    return reply;
}

std::string AccountClient::fetchPayload(APIRequestFunc func, const std::string &payload) {
    const ServerReply reply = call(func, payload);
    if (reply.error != APIError::NoError)
        throw CallError("the server replied with an error: " + reply.text);
    return reply.payload;
}

// Takes over the account from a profile. Its first fields are the player's id, the device's password, the player's own password, the
// session and the name.
void AccountClient::applyProfile(const std::string &profile) {
    const auto fields = StringExtension::split(profile, ";");
    if (fields.size() < 5)
        throw CallError("the server's reply contains no valid profile");
    id_ = StringExtension::ToInt32(fields[0], -1);
    password_ = fields[1];
    session_ = fields[3];
    name_ = StringExtension::UTF8Decode(fields[4]);
}

void AccountClient::signIn(std::int32_t id, const std::string &password) {
    id_ = id;
    password_ = password;
    applyProfile(fetchPayload(APIRequestFunc::Login));
}

bool AccountClient::signUp(const std::string &name) {
    const std::string device = "call-" + std::to_string(random_.range(0, 1'000'000'000));
    const ServerReply reply = call(APIRequestFunc::CreatePlayer, joinPayload(StringExtension::UTF8Encode(name), "call", "call", device));
    if (reply.error == APIError::NoError)
        applyProfile(reply.payload);
    else if (reply.error != APIError::UserNameAlreadyExists && reply.error != APIError::InvalidUserName)
        throw CallError("the server replied with an error: " + reply.text);
    return reply.error == APIError::NoError;
}
