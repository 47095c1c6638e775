// HostAndPort: the address of a game server as a user types it, such as HOST, HOST:PORT, ::1 or [::1]:3000.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct HostAndPort {
    std::string host;
    int port = 0; // 0 if the text has no port

    // Returns nothing if the text is not a valid address.
    static std::optional<HostAndPort> parse(std::string_view text);
};
