#include "calls/lobby_message.h"

#include <gtest/gtest.h>

namespace {

// A message is a code from 0 to 6, ";;;" and a text. Nothing marks its end, so the digit before the next ";;;" already belongs to the next message.
TEST(LobbyMessage, SplitsMessagesThatArriveTogether) {
    const struct {
        const char *received;
        std::vector<std::string> messages; // their texts
    } kCases[] = {
        {"0;;;Ann:hello", {"0;;;Ann:hello"}},
        {"x;;;hello", {"0;;;hello"}},
        {"3;;;16;;;2#01;;;0;;;Ann:at 7", {"3;;;1", "6;;;2#0", "1;;;", "0;;;Ann:at 7"}},
        {"0;;;Ann:a;;;b", {"0;;;Ann:a"}},
        {"0;;;Ann:a;;;b4;;;1#2", {"0;;;Ann:a", "4;;;1#2"}},
        {"0;;;Ann:;)6;;;0#1", {"0;;;Ann:;)", "6;;;0#1"}},
        {"no separator", {}},
        {";;;", {"0;;;"}},
        {"", {}},
    };
    for (const auto &[received, messages] : kCases) {
        std::vector<std::string> texts;
        for (const LobbyMessage &message : LobbyMessage::parse(received))
            texts.push_back(message.text());
        EXPECT_EQ(texts, messages) << received;
    }
}

TEST(LobbyMessage, ReturnsMinusOneForAMissingNumber) {
    EXPECT_EQ(LobbyMessage::parse("4;;;2#7").front().number(1), 7);
    EXPECT_EQ(LobbyMessage::parse("4;;;2#x").front().number(1), 0);
    EXPECT_EQ(LobbyMessage::parse("4;;;2").front().number(1), -1);
}

} // namespace
