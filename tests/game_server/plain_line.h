// One call as a game makes it: a connection, a request, an answer; for tests and measurements. It waits in the call.
#pragma once

#include "server/calls/scrambler.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

// A connection to this device; -1 where nobody listens.
inline int connectedLine(int port) {
    const int line = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (connect(line, reinterpret_cast<sockaddr *>(&address), sizeof address) == 0)
        return line;
    close(line);
    return -1;
}

// Empty when no whole answer came.
inline std::string callOver(int port, const Scrambler &scrambler, Random &random, const std::string &text) {
    const int line = connectedLine(port);
    if (line < 0)
        return {};
    const std::string request = scrambler.EncodeStr(text, random);
    std::string answer;
    if (send(line, request.data(), request.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(request.size())) {
        char piece[4096];
        for (ssize_t length;
             (answer.empty() || answer.back() != Scrambler::kEnd) && (length = read(line, piece, sizeof piece)) > 0;)
            answer.append(piece, static_cast<std::size_t>(length));
    }
    close(line);
    if (answer.empty() || answer.back() != Scrambler::kEnd)
        return {};
    answer.pop_back();
    return scrambler.DecodeStr(answer);
}
