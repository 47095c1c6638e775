// LobbyMessage: a message that the players in a friend room send to each other through the game server. Its text consists of a
// decimal code, ";;;" and the payload. Nothing marks the end of a message. If several arrive together, the digit before each
// ";;;" is the code of the next message.
//
//     0;;;Ann:hello        6;;;2#0 (seat 2 is ready)
#pragma once

#include <string>
#include <string_view>
#include <vector>

enum class FR_Con_Fuc {
    mess, // a chat message
    upst, // the room has changed and has to be fetched again
    clrm, // the host has closed the room
    stid, // a player has connected; the payload is the number of the seat
    semo, // an emote: seat#emote
    stga, // the match begins
    plrd  // a player is ready (seat#0) or not ready (seat#1)
};

struct LobbyMessage {
    static constexpr std::string_view S = ";;;"; // the separator
    FR_Con_Fuc code = FR_Con_Fuc::mess;
    std::string payload;

    std::string text() const;
    // Returns one of the payload's numbers, which are separated by "#": 0 if it is not a valid number, -1 if it is missing.
    int number(std::size_t index) const;

    // Splits a text into the messages that have arrived together.
    static std::vector<LobbyMessage> parse(std::string_view received);
};
