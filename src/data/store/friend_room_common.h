// FriendRoom_CommonVaiable: the friend room that the player is in. Server requests, windows and the lobby connection share it.
#pragma once

#include "foundation/core/string_extension.h"
#include "rules/tile.h"

class FriendRoom_CommonVaiable {
public:
    // Positions in the room. 1 to 3 are the other players.
    static constexpr std::int32_t kNone = -1, kHost = 0, kTable = 4;

    static inline std::int32_t lobby_number = kNone; // the number with which friends join the room
    static inline MJ_TYPE lobby_gameplay_mjtype = MJ_TYPE::Korvane;
    static inline std::int32_t lobby_gamemode = 1;
    static inline std::int32_t localplayer_position = kNone;
    static inline std::int32_t host_port = kNone; // the lobby's port

    static bool isInRoom() { return lobby_number != kNone; }

    // Parses "NUMBER;PORT". An invalid number becomes 0.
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
