// Rankings of winning hands, and who holds a pattern.
#include "tests/game_server/house.h"

#include "table/record/battle_data.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>

namespace {

using testing::MatchesRegex;

// The record of a match whose last win the guest has made, after a smaller one.
std::string replay(const Guest &winner, int fan, int pattern = 35) {
    BattleDataInfo record;
    record.mjType = MJ_TYPE::Korvane;
    record.players.resize(4);
    record.players[0].PlayerId = std::stoi(winner.id);
    record.lastGame.ordering.resize(136);
    std::iota(record.lastGame.ordering.begin(), record.lastGame.ordering.end(), std::uint8_t{0});
    record.fanRecord = {3, fan};
    record.patternRecord = {1, pattern, 3};
    record.current_patternRecord = 2;
    return BattleData::write(record);
}

std::string hand(const Guest &winner, int fan, int pattern = 35) {
    return "0#58#" + std::to_string(fan) + "#" + std::to_string(pattern) + "#" + replay(winner, fan, pattern);
}

TEST(ServerHands, TheDayTheWeekAndTheMonthRankTheBestOnes) {
    House house;
    Guest ann(house, "Ann"), bob(house, "Bob");
    EXPECT_EQ(ann.ask(F::Insert_Fan_Temp_Rank_Record, "0#58#88#35#no record"), "");
    EXPECT_EQ(ann.ask(F::Get_Fan_Rank_Record, "1#0"), "") << "nobody could watch it";
    EXPECT_EQ(ann.ask(F::Insert_Fan_Temp_Rank_Record, hand(ann, 20)), "");
    EXPECT_EQ(ann.ask(F::HighestFanRankNotification), "1");
    EXPECT_EQ(ann.ask(F::HighestFanRankNotification), "1") << "its answer was lost";
    EXPECT_EQ(ann.ask(F::Get_Fan_Daily_Rank_Ten_Fan, "0"), "0");
    EXPECT_EQ(ann.ask(F::HighestFanRankNotification), "0");
    house.wait(std::chrono::minutes(1));
    EXPECT_EQ(bob.ask(F::Insert_Fan_Temp_Rank_Record, hand(bob, 30)), "");
    const std::string ranking = ann.ask(F::Get_Fan_Rank_Record, "1#0");
    EXPECT_THAT(ranking, MatchesRegex("1;10002;42-6F-62;30;35;[0-9]+;0#2;10001;41-6E-6E;20;35;[0-9]+;0"));
    EXPECT_THAT(ann.ask(F::Get_Fan_Recent_Rank_Record, "3#0"), MatchesRegex("10002;.*;0#10001;.*;0")) << "newest first";
    const std::string stamp = StringExtension::split(ranking, ";")[5];
    EXPECT_EQ(ann.ask(F::Get_Fan_Record_replay_string, "0#1#10002#30#" + stamp), replay(bob, 30));
    EXPECT_EQ(ann.ask(F::Get_Fan_RecentRank_Record_replay_string, "0#1#10001#30#" + stamp), "");
    EXPECT_EQ(ann.ask(F::Get_Fan_Top_Rank_Record, "1#0"), "") << "the day is not over";

    for (int fan = 1; fan <= 8; ++fan)
        ann.ask(F::Insert_Fan_Temp_Rank_Record, hand(ann, fan));
    EXPECT_EQ(ann.ask(F::Get_Fan_Daily_Rank_Ten_Fan, "0"), "1") << "ten are listed";
    EXPECT_EQ(ann.ask(F::Insert_Fan_Temp_Rank_Record, hand(ann, 1)), "");
    EXPECT_EQ(ann.ask(F::Get_Fan_Daily_Rank_Ten_Fan, "0"), "1");

    house.wait(std::chrono::hours(12)); // Wednesday
    EXPECT_EQ(ann.ask(F::Get_Fan_Rank_Record, "1#0"), "");
    EXPECT_NE(ann.ask(F::Get_Fan_Rank_Record, "2#0"), "");
    EXPECT_THAT(ann.ask(F::Get_Fan_Top_Rank_Record, "1#0"), MatchesRegex("10002;42-6F-62;1;[0-9]+"));
    house.wait(std::chrono::days(5)); // Monday
    EXPECT_EQ(ann.ask(F::Get_Fan_Rank_Record, "2#0"), "");
    EXPECT_NE(ann.ask(F::Get_Fan_Rank_Record, "3#0"), "");
}

TEST(ServerHands, APatternBelongsToItsBiggestHand) {
    House house;
    Guest ann(house, "Ann"), bob(house, "Bob");
    EXPECT_TRUE(ann.ask(F::Get_Pattern_King_Pattern_List, "0").starts_with("15#16#"));
    ann.ask(F::Insert_Fan_Temp_Rank_Record, hand(ann, 20));
    bob.ask(F::Insert_Fan_Temp_Rank_Record, hand(bob, 30, 1)); // all chows have no king
    EXPECT_THAT(ann.ask(F::Get_Pattern_King_Rank, "0"), MatchesRegex("10001;41-6E-6E;35;[0-9]+"));
    EXPECT_EQ(bob.ask(F::Insert_Pattern_King_Rank_Record, "0#35#" + replay(bob, 13)), "");
    EXPECT_THAT(ann.ask(F::Get_Pattern_King_Rank, "0"), MatchesRegex("10001;.*")) << "13 fan are fewer";
    bob.ask(F::Insert_Fan_Temp_Rank_Record, hand(bob, 21));
    EXPECT_THAT(ann.ask(F::Get_Pattern_King_Top_Rank, "0"), MatchesRegex("10002;42-6F-62;1;[0-9]+"));
    EXPECT_EQ(ann.ask(F::Get_Pattern_King_Rank_Replay_string, "0#35"), replay(bob, 21));
}

// What a hand was worth and whose it was stands in its record, whatever the one who sends it says.
TEST(ServerHands, OnlyOnesOwnAreListedOnceAndForWhatTheyAreWorth) {
    House house;
    Guest ann(house, "Ann"), bob(house, "Bob");
    EXPECT_EQ(bob.ask(F::Insert_Fan_Temp_Rank_Record, "0#58#2147483647#35#" + replay(ann, 20)), "");
    EXPECT_EQ(bob.ask(F::Insert_Pattern_King_Rank_Record, "0#35#" + replay(ann, 20)), "");
    EXPECT_EQ(bob.ask(F::Insert_Fan_Temp_Rank_Record, hand(bob, 2'147'483'647)), "") << "no hand is worth so much";
    EXPECT_EQ(ann.ask(F::Get_Fan_Rank_Record, "1#0") + ann.ask(F::Get_Pattern_King_Rank, "0"), "");
    const std::string own = replay(bob, 13);
    EXPECT_EQ(bob.ask(F::Insert_Fan_Temp_Rank_Record, "0#58#2147483647#38#" + own), "");
    EXPECT_EQ(ann.ask(F::HighestFanRankNotification) + bob.ask(F::HighestFanRankNotification), "01");
    house.wait(std::chrono::hours(1));
    EXPECT_EQ(bob.ask(F::Insert_Fan_Temp_Rank_Record, "0#58#13#35#" + own), "") << "its game ended before the answer came";
    EXPECT_EQ(bob.ask(F::HighestFanRankNotification), "0");
    EXPECT_THAT(ann.ask(F::Get_Fan_Rank_Record, "1#0"), MatchesRegex("1;10002;42-6F-62;13;35;[0-9]+;0"));
    EXPECT_EQ(bob.ask(F::Insert_Pattern_King_Rank_Record, "0#38#" + replay(bob, 13)), "");
    EXPECT_THAT(ann.ask(F::Get_Pattern_King_Rank, "0"), MatchesRegex("10002;42-6F-62;35;[0-9]+")) << "the hand has no four pungs in a row";
}

} // namespace
