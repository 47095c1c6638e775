#include "rules/player.h"

#include <gtest/gtest.h>

#include <array>
#include <string_view>

namespace {

// What seat 1 answers to a number tile that seat 0 discards.
struct Answer {
    std::string_view hand; // ranks of one suit
    int discard;
    bool stunned;
    ACTION action;
    int way;
};

TEST(ComputerPlayer, AnswersADiscard) {
    const Rule rule(MJ_TYPE::TAIWAN);
    for (const Answer &each : {
             Answer{"1122233456667789", 5, false, ACTION::CHI, 2}, // a trial leaves locks that the next one heeds
             Answer{"1122233456667789", 5, true, ACTION::CANCEL, 0},
         }) {
        Player seat(1, rule);
        seat.init(MJ_TYPE::TAIWAN, 0);
        seat.renew(1);
        seat.isStun = each.stunned;
        seat.position = 1;
        seat.keepMenzen = true;
        std::array<int, 10> copies{};
        const auto next = [&](int rank) { return Tile((rank - 1) * 4 + copies[static_cast<std::size_t>(rank)]++); };
        for (const char rank : each.hand)
            seat.addHand(next(rank - '0'));
        Player::sort(seat.hand);
        const Tile discard = next(each.discard);
        --seat.sea_type_remain[static_cast<std::size_t>(discard.type())];
        seat.update_waiting_list(discard.value, 0);
        seat.aiCommand(discard, false);
        EXPECT_EQ(seat.action, each.action);
        EXPECT_EQ(seat.actionExt, each.way);
        EXPECT_EQ(seat.hand.size(), each.hand.size());
    }
}

} // namespace
