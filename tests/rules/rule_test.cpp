#include "rules/rule.h"

#include <gtest/gtest.h>

namespace {

// Fan are the value of a winning hand. In CANTON, a win needs at least 3, the score rises faster than the fan, and more than 10 do not count. In
// TW16, each win gets 4 more.
TEST(Rule, TurnsFanIntoScores) {
    struct Case {
        MJ_TYPE type;
        int fan, score;
    };
    constexpr Case kCases[] = {
        {MJ_TYPE::Korvane, 0, 0}, {MJ_TYPE::Korvane, 96, 96}, {MJ_TYPE::CANTON, 2, 0},   {MJ_TYPE::CANTON, 3, 8},
        {MJ_TYPE::CANTON, 5, 24}, {MJ_TYPE::CANTON, 9, 96},   {MJ_TYPE::CANTON, 13, 128}, {MJ_TYPE::TAIWAN, 0, 0},
        {MJ_TYPE::TW16, 0, 4},
    };
    for (const Case &each : kCases)
        EXPECT_EQ(Rule(each.type).fanToScore(each.fan), each.score) << toText(each.type) << " " << each.fan;
}

TEST(Rule, KeepsTheRulesWhenTheNewVariantCannotBePlayed) {
    Rule rule(MJ_TYPE::TAIWAN);
    rule.init(MJ_TYPE::PONKAN);
    EXPECT_EQ(rule.mj_type, MJ_TYPE::PONKAN);
    EXPECT_TRUE(rule.hiddenKanAllClose) << "this is a rule of TAIWAN";
    EXPECT_EQ(rule.fanToScore(20), 0) << "nobody can win";
}

} // namespace
