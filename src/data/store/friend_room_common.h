// FriendRoom_CommonVaiable: the friend room that this device is in, as its calls, its windows and its lobby share it.
#pragma once

#include "foundation/core/string_extension.h"

class FriendRoom_CommonVaiable {
public:
    static inline std::int32_t lobby_number = -1; // that friends enter to join
    static inline std::int32_t host_port = -1;    // of the lobby
    static inline std::int32_t localplayer_position = -1; // 0 the host, 1 to 3 the players, 4 the table
    static inline std::int32_t mj_type = 0;

    // "NUMBER;PORT"; a part that does not read is 0.
    static void Parse_information(std::string_view text) {
        const auto parts = StringExtension::split(text, ";");
        lobby_number = StringExtension::ToInt32(parts[0], 0);
        host_port = parts.size() > 1 ? StringExtension::ToInt32(parts[1], 0) : 0;
    }
    static void Reset() { lobby_number = host_port = localplayer_position = -1; }
};
