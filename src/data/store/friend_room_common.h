// FriendRoom_CommonVaiable: the friend room that this device is in, as its calls, its windows and its lobby share it.
#pragma once

#include "foundation/core/string_extension.h"
#include "rules/tile.h"

class FriendRoom_CommonVaiable {
public:
    static constexpr std::int32_t kNone = -1, kHost = 0, kTable = 4; // positions; 1 to 3 are the other players

    static inline std::int32_t lobby_number = kNone;         // that friends enter to join
    static inline MJ_TYPE lobby_gameplay_mjtype = MJ_TYPE::Korvane; // the room's variant
    static inline std::int32_t lobby_gamemode = 1;
    static inline std::int32_t localplayer_position = kNone;
    static inline std::int32_t host_port = kNone; // of the lobby

    static bool isInRoom() { return lobby_number != kNone; }

    // "NUMBER;PORT"; a part that does not read is 0.
    static void Parse_information(std::string_view text) {
        const auto parts = StringExtension::split(text, ";");
        lobby_number = StringExtension::ToInt32(parts[0], 0);
        host_port = parts.size() > 1 ? StringExtension::ToInt32(parts[1], 0) : 0;
    }
    static void INIT() {
        lobby_number = localplayer_position = host_port = kNone;
        lobby_gameplay_mjtype = MJ_TYPE::Korvane;
    }
};
