#include "rules/winning_hand.h"

#include "base/log.h"
#include "rules/patterns_tables.h"

#include <gtest/gtest.h>

namespace {

// A pattern's id is its row in the table of its variant, counted from 1. Stored records contain the ids.
TEST(PatternTables, HaveUniqueNames) {
    const std::pair<MJ_TYPE, std::size_t> rows[] = {{MJ_TYPE::Korvane, 50}, {MJ_TYPE::ZUNGJUNG, 45},
                                                    {MJ_TYPE::CANTON, 30},  {MJ_TYPE::TAIWAN, 102},
                                                    {MJ_TYPE::TW16, 33},    {MJ_TYPE::JAPAN, 0}};
    for (const auto &[type, count] : rows) {
        const auto table = patternTable(type);
        EXPECT_EQ(table.size(), count) << toText(type);
        for (std::size_t row = 0; row < table.size(); ++row)
            EXPECT_EQ(patternId(type, table[row].name), static_cast<int>(row) + 1) << table[row].name;
    }
}

// A fan of -1 stands for the value in the table, which is 1 for a triplet of dragons (三元牌, id 10) and the seat's flower (正花, id 2).
TEST(WinningHand, AddsTheFanOfRepeatedPatterns) {
    WinningHand hand;
    hand.mj_type = MJ_TYPE::CANTON;
    hand.add("三元牌", -1);
    hand.add("正花", 2);
    hand.add("三元牌", -1);
    ASSERT_EQ(hand.pattern.size(), 2u);
    EXPECT_EQ(hand.pattern[0].id, 2);
    EXPECT_EQ(hand.pattern[0].fan, 2);
    EXPECT_EQ(hand.pattern[1].name, "三元牌");
    EXPECT_EQ(hand.pattern[1].fan, 2);

    hand.remove("正花");
    hand.remove("正花"); // has no effect
    EXPECT_FALSE(hand.check("正花"));
    EXPECT_TRUE(hand.check(10));
}

TEST(WinningHand, AddsOneEmptyPatternForAllUnknownNames) {
    WinningHand hand;       // of the variant Korvane, which has no flowers
    hand.add("無花", 5);    // "no flowers"
    hand.add("八隻花", -1); // "eight flowers"
    ASSERT_EQ(hand.pattern.size(), 1u) << "an unknown pattern leaves an entry, but must not score";
    EXPECT_EQ(hand.pattern[0].id, 0);
    EXPECT_EQ(hand.pattern[0].fan, 0);
    EXPECT_EQ(hand.pattern[0].name, "");
}

Set makeSet(Meld type, int kind, bool shown = false) { return Set(type, shown, Tile(kind * 4), 0, false); }

// A hand with three triplets, one of which was completed by a discard.
WinningHand threeTriplets() {
    WinningHand hand;
    int index = 0;
    for (const Set &set : {makeSet(Meld::Eye, 30), makeSet(Meld::Pon, 1), makeSet(Meld::Pon, 12), makeSet(Meld::Pon, 23),
                           makeSet(Meld::Chi, 6, true)})
        hand.add_set(index++, set);
    hand.shown_hand = {makeSet(Meld::Chi, 6, true)};
    hand.winning_tile = Tile(23 * 4 + 2);
    return hand;
}

TEST(WinningHand, CanCountItsFanRepeatedly) {
    WinningHand hand = threeTriplets();
    EXPECT_EQ(hand.countFan(), 0); // only two of the triplets are concealed
    EXPECT_TRUE(hand.set[3].show) << "countFan() should open the triplet that the discard has completed";
    EXPECT_EQ(hand.countFan(), 0);

    hand.self_pick = true;
    hand.set[3].show = false;
    EXPECT_EQ(hand.countFan(), 7); // three concealed triplets (6) and self-draw (1)
    EXPECT_EQ(hand.countFan(), 7);
    EXPECT_EQ(hand.pattern.front().name, "三暗刻");
}

// The caller made a mistake in this case, but a log entry is better than a crash.
TEST(WinningHand, LogsAWinningTileThatIsInNoSet) {
    std::string logged;
    const auto previousSink = Log::setSink([&](LogLevel, std::string_view line) { logged += line; });
    WinningHand hand = threeTriplets();
    hand.winning_tile = Tile(0);
    hand.countFan();
    Log::setSink(previousSink);
    EXPECT_EQ(logged, "It should not be here!!!!!!!!!!!!!!!!!!!!!!!!!!");
    EXPECT_EQ(hand.winning_tile, hand.set[0].start);
}

} // namespace
