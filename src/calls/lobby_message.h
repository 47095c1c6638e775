// What the seats of a friend room say to each other, for the game and for its server: the decimal code, ";;;" and the
// payload, in UTF-8. Nothing marks a message's end: when several arrive at once, the digit before each ";;;" begins the
// next one.
//
//     0;;;Ann:hello        6;;;2#0 (seat 2 is ready)
#pragma once

#include <string>
#include <string_view>
#include <vector>

enum class FR_Con_Fuc {
    mess, // a chat line
    upst, // the room has changed: fetch it again
    clrm, // the host has closed the room
    stid, // who has connected tells the seat
    semo, // seat#emote
    stga, // the game begins
    plrd  // seat#0 is ready, seat#1 is not
};

struct LobbyMessage {
    static constexpr std::string_view S = ";;;";
    FR_Con_Fuc code = FR_Con_Fuc::mess;
    std::string payload;

    std::string text() const;
    // One of the numbers that "#" joins: 0 for one that does not read, -1 for one that is missing.
    int number(std::size_t index) const;

    // All messages that have arrived together. Nothing is one without its ";;;".
    static std::vector<LobbyMessage> read(std::string_view arrived);
};
