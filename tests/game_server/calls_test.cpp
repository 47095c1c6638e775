#include "tests/game_server/house.h"

#include <gtest/gtest.h>

namespace {

struct Exchange {
    int code;
    const char *payload, *answer;
};

TEST(ServerCalls, ANewPlayerIsAnsweredAsTheGameExpects) {
    House house;
    Guest ann(house, "Ann");
    const Exchange exchanges[] = {
        {601, "", "0,0,0,0,1,1,0,0,0,0"},
        {2200, "", "HK"},
        {710, "", ""},
        {708, "1,3,2,1,1,1,0,1,1,0,0,0,0", ""},
        {1200, "", ""},
        {1600, "", "10001;2026/05/05 12:00:00;0;0"},
        {1203, "0#2", "10001;0;2;0;0;0;0;0;0;0;0;0;0;0;0;0;0;0;0;0;0;00000000"},
        {2400, "1", "0"},
        {2900, "", "0"},
        {1205, "0#1", ""},
        {709, "", "refused 811"},
        {12345, "", "refused 811"},
        {3000, "10001#5", "refused 811"},
    };
    for (const Exchange &exchange : exchanges)
        EXPECT_EQ(ann.ask(exchange.code, exchange.payload), exchange.answer) << exchange.code;
}

} // namespace
