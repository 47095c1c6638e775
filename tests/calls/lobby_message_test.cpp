#include "calls/lobby_message.h"

#include <gtest/gtest.h>

namespace {

TEST(LobbyMessage, WhatArrivesTogetherIsTakenApart) {
    const struct {
        const char *arrived;
        std::vector<std::string> read; // as it would be sent
    } kCases[] = {
        {"0;;;Ann:hello", {"0;;;Ann:hello"}},
        {"x;;;hello", {"0;;;hello"}},
        {"3;;;16;;;2#01;;;0;;;Ann:at 7", {"3;;;1", "6;;;2#0", "1;;;", "0;;;Ann:at 7"}},
        {"0;;;Ann:a;;;b", {"0;;;Ann:a"}},
        {"0;;;Ann:a;;;b4;;;1#2", {"0;;;Ann:a", "4;;;1#2"}},
        {"0;;;Ann:;)6;;;0#1", {"0;;;Ann:;)", "6;;;0#1"}},
        {"nothing of ours", {}},
        {";;;", {"0;;;"}},
        {"", {}},
    };
    for (const auto &[arrived, read] : kCases) {
        std::vector<std::string> texts;
        for (const LobbyMessage &message : LobbyMessage::read(arrived))
            texts.push_back(message.text());
        EXPECT_EQ(texts, read) << arrived;
    }
}

TEST(LobbyMessage, ANumberThatIsMissingIsNoSeat) {
    EXPECT_EQ(LobbyMessage::read("4;;;2#7").front().number(1), 7);
    EXPECT_EQ(LobbyMessage::read("4;;;2#x").front().number(1), 0);
    EXPECT_EQ(LobbyMessage::read("4;;;2").front().number(1), -1);
}

} // namespace
