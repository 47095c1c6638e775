#include "calls/blocking_call.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

// Opens a TCP connection and returns its socket, or -1. With different local addresses, a test can simulate several devices.
int openConnection(int port, const std::string &host, const char *localAddress) {
    sockaddr_in local{};
    local.sin_family = AF_INET;
    addrinfo hints{}, *addresses = nullptr;
    hints.ai_socktype = SOCK_STREAM;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &addresses) != 0)
        return -1;
    int connection = -1;
    for (const addrinfo *address = addresses; address && connection < 0; address = address->ai_next) {
        connection = socket(address->ai_family, address->ai_socktype | SOCK_CLOEXEC, 0);
        if (localAddress && inet_pton(AF_INET, localAddress, &local.sin_addr) == 1)
            (void)bind(connection, reinterpret_cast<const sockaddr *>(&local), sizeof local);
        if (connection >= 0 && connect(connection, address->ai_addr, address->ai_addrlen) != 0) {
            close(connection);
            connection = -1;
        }
    }
    freeaddrinfo(addresses);
    return connection;
}

// Sends a request to a game server, waits for the reply and returns it. The result is empty if the reply does not arrive completely.
// Request and reply are scrambled only on their way between game and server.
std::string callAndWait(int port, const Scrambler &scrambler, Random &random, std::string_view request, const std::string &host) {
    const int connection = openConnection(port, host);
    if (connection < 0)
        return {};
    const std::string scrambled = scrambler.EncodeStr(request, random);
    std::size_t sent = 0;
    while (sent < scrambled.size()) {
        const ssize_t length = send(connection, scrambled.data() + sent, scrambled.size() - sent, MSG_NOSIGNAL);
        if (length <= 0)
            break;
        sent += static_cast<std::size_t>(length);
    }
    std::string reply;
    char buffer[4096];
    while (sent == scrambled.size() && !reply.ends_with(Scrambler::kEnd)) {
        const ssize_t length = read(connection, buffer, sizeof buffer);
        if (length <= 0)
            break;
        reply.append(buffer, static_cast<std::size_t>(length));
    }
    close(connection);
    if (!reply.ends_with(Scrambler::kEnd))
        return {};
    reply.pop_back();
    return scrambler.DecodeStr(reply);
}
