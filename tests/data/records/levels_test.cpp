// Levels, a player's statistics, and how a finished match changes them.
#include "tests/data/records/records_fixture.h"

#include "data/records/match_result.h"
#include "data/records/level_info.h"

using testing::ElementsAre;

namespace {

// Up to level 4, players need 100 points of experience for the next level, from level 5 on 150, from level 10 on 200, and so on. Below level 10, they lose
// none, and nobody falls below a multiple of 5. In a free match (`isProtected`), players also lose none, and gain none from level 10 on.
TEST(LevelInfoTest, ExperienceMovesTheLevel) {
    struct Case { int level, exp, change; bool isProtected; int levelAfter, expAfter, gained; };
    for (const Case &c :
         {Case{3, 90, 30, false, 4, 20, 1}, Case{4, 0, 250, false, 6, 0, 2}, Case{998, 0, 2'000'000'000, false, 999, 0, 1}, Case{999, 0, 50, false, 999, 0, 0},
          Case{12, 30, -60, false, 11, 170, -1}, Case{16, 0, -1, false, 15, 249, -1}, Case{16, 0, -1000, false, 15, 0, -1}, Case{15, 20, -60, false, 15, 0, 0},
          Case{10, 50, -60, false, 10, 0, 0}, Case{10, 0, -60, false, 10, 0, 0}, Case{7, 30, -60, false, 7, 30, 0},
          Case{9, 0, 300, true, 10, 0, 1}, Case{10, 0, 50, true, 10, 0, 0}, Case{12, 30, -60, true, 12, 30, 0}}) {
        LevelInfo info(c.level, c.exp);
        EXPECT_EQ(info.AddExp(c.change, c.isProtected), c.gained) << "how many levels the player gains, or loses if negative";
        EXPECT_EQ(std::pair(info.Level, info.ExpAtLevel), std::pair(c.levelAfter, c.expAfter)) << c.level << " " << c.change;
    }
}

// Up to level 4, players need 100 points of experience for the next level, from level 5 on 150, from level 10 on 200, and so on. Players reach level 999
// at most, but the same formula gives the points for higher levels.
TEST(LevelInfoTest, LevelFollowsFromTheTotalExperience) {
    for (const auto &[total, level, rest] :
         {std::tuple(-5, 1, 0), {0, 1, 0}, {99, 1, 99}, {399, 4, 99}, {400, 5, 0}, {2'147'483'647, 999, 0}}) {
        const LevelInfo info = LevelInfo::GetLevel(total);
        EXPECT_EQ(std::pair(info.Level, info.ExpAtLevel), std::pair(level, rest)) << total;
    }
    for (const auto &[level, total] : {std::pair(-3, 0), {1, 0}, {5, 400}, {6, 550}, {1002, 5'095'100}, {2'147'483'647, 2'147'483'647}})
        EXPECT_EQ(LevelInfo::GetAccumExp(level), total) << level;
    for (const auto &[level, needed] : {std::pair(1, 100), {4, 100}, {5, 150}, {9, 150}, {10, 200}, {999, 10'050}})
        EXPECT_EQ(LevelInfo::RequiredExpToNextLevel(level), needed);
    LevelInfo wrong(3, 350); // level 3 with 350 points: 100 lead to level 4, 100 to level 5, and 150 to level 6
    wrong.Correct();
    EXPECT_EQ(std::pair(wrong.Level, wrong.ExpAtLevel), std::pair(6, 0));
}

// From a table by level and place, 1 to 4. Players of higher levels gain less for the first place, and lose more for the last.
TEST(LevelInfoTest, ExperienceForAPlaceDependsOnTheLevel) {
    for (const auto &[level, place, gain] :
         {std::tuple(1, 1, 100), {3, 4, 40}, {4, 4, 20}, {10, 4, -60}, {59, 1, 50}, {75, 1, 45}, {20, 5, 0}})
        EXPECT_EQ(ExpGainTable::ExpGain(level, place), gain) << level;
}

// The time is limited in matches for the season (SingleMatch) or a tournament (EventMatch). Single and Online ignore each other's types of matches.
TEST(GameModeTest, OnlySomeModesLimitTheTimeForATurn) {
    using Single = SingleGameModeType;
    using Online = OnlineGameModeType;
    for (const auto &[mode, single, online, isTimed] : {std::tuple(GameMode::Single, Single::SingleMatch, Online::None, true),
                                                      {GameMode::Single, Single::EventMatch, Online::None, true},
                                                      {GameMode::Online, Single::None, Online::EventMatch, true},
                                                      {GameMode::Single, Single::Free, Online::EventMatch, false},
                                                      {GameMode::Single, Single::EventPlay, Online::None, false},
                                                      {GameMode::Online, Single::SingleMatch, Online::Tournament, false},
                                                      {GameMode::Club, Single::SingleMatch, Online::EventMatch, false}})
        EXPECT_EQ(isTimedMode(mode, single, online), isTimed) << toText(mode) << toText(single);
}

class PlayRecordTest : public RecordsTest {};

// Older servers do not send the field UpperLevel, so the total experience is the 4th field instead of the 5th. Each field contains its own number here.
TEST_F(PlayRecordTest, ParsesTheShorterFormatOfOlderServers) {
    const auto shorter = db_ply_record::Parse(fieldsNumbered1To(20) + ";12341234"),
               longer = db_ply_record::Parse(fieldsNumbered1To(21) + ";12341234");
    EXPECT_EQ(std::pair(shorter->UpperLevel, shorter->Total_Exp), std::pair(0, 4));
    EXPECT_EQ(std::pair(longer->UpperLevel, longer->Total_Exp), std::pair(4, 5));
    EXPECT_EQ(shorter->Last_8_Result, "12341234");
    EXPECT_EQ(longer->Leading_4, 21);
    EXPECT_EQ(db_ply_record::Parse(fieldsNumbered1To(20)), nullptr);
    // The format that the game sends contains the level instead of the total experience. With 250 points, that is level 3, and 50 points are left.
    EXPECT_EQ(db_ply_record::Parse("1;2;3;0;250;" + fieldsNumbered1To(16) + ";00000000")->ToNetString(), "1;2;3;3;50;" + fieldsNumbered1To(16) + ";00000000");
}

// The results are the average place, the average fan (value) of a win, the percentage of matches won, the average points, and in how many percent of the
// rounds the player has won, won by self-draw, and lost by a discard. All but the first are rounded.
TEST_F(PlayRecordTest, ComputesAveragesAndPercentages) {
    db_ply_record statistics;
    const auto all = [&] {
        return std::vector{statistics.Average_Leading(), statistics.Average_Fan(), statistics.Winning(), statistics.Average_Point(),
                           statistics.Agari_Pcent(), statistics.Tsumo_Pcent(), statistics.Lose_Pcent()};
    };
    EXPECT_THAT(all(), testing::Each(0));
    statistics.Gameplayed = 2, statistics.Leading_1 = 1, statistics.Leading_4 = 1; // two matches: once in first place, and once in fourth
    statistics.Total_Fan = 17, statistics.Ron = 3, statistics.Tsumo = 2, statistics.Lose = 1, statistics.Total_Point = -5;
    EXPECT_THAT(all(), ElementsAre(2.5f, 3, 50, -3, 0, 0, 0)); // matches without rounds
    statistics.Round = 20;
    EXPECT_THAT(all(), ElementsAre(2.5f, 3, 50, -3, 25, 10, 5));
}

class FinishedMatchTest : public PlayRecordTest {
protected:
    // Has the members of the table's match record that MatchResult uses.
    struct Match {
        GameMode gameMode = GameMode::Single;
        SingleGameModeType singleGameModeType = SingleGameModeType::Advance;
        OnlineGameModeType onlineGameModeType = OnlineGameModeType::None;
        MJ_TYPE mjType = MJ_TYPE::CANTON;
        int Tsumo = 1, Ron = 2, Lose = 3;
        std::vector<std::int32_t> fanRecord{8, 2, 1}, patternRecord{5, 5, 12};
        int point = -2000, leading = 1;
        int GetPoint() const { return point; }
        int GetLeading() const { return leading; }
    };
};

// Match() is a match with -2000 points but in first place. The player has won three times (once by self-draw) with hands worth 8, 2 and 1 fan, and lost three
// times. Each match counts as four rounds, however many were played.
TEST_F(FinishedMatchTest, UpdatesTheStatistics) {
    db_ply_record statistics;
    statistics.SetEmpty(GameMode::Single, MJ_TYPE::CANTON);
    applyMatch(statistics, Match());
    EXPECT_EQ(statistics.ToNetString(), "0;0;1;2;0;"         // player, mode, variant, level, and experience at this level; the first place brings enough for level 2
                                        "1;0;4;1;2;3;"       // matches, free matches, rounds; self-drawn wins, other wins, losses
                                        "8;11;0;-2000;1;1;"  // the highest and the total fan and points, the current and the longest series of first places
                                        "1;0;0;0;00000001"); // how often in each place, and the latest eight places
    EXPECT_EQ(statistics.UpperLevel, 2) << "the level that the game shows should rise with the real one";

    Match second;
    second.leading = 3;
    applyMatch(statistics, second);
    EXPECT_EQ(statistics.Last_8_Result, "00000013");
    EXPECT_EQ(std::pair(statistics.Win_in_a_row, statistics.Max_Win_in_a_row), std::pair(0, 1));
}

// `leading` is the place, or -1 if the player has left the match. This counts as the fourth place: it can cost experience, but never brings any. At level 12,
// the first place brings 80 points, and the fourth costs 60, except in free matches. Level 11 needs 200 points. `upper` is the level that the game shows after
// the level has changed: the new one, but after a loss still the higher one. It stays 0 if the level does not change.
TEST_F(FinishedMatchTest, ExperienceDependsOnTheModeAndThePlace) {
    using enum SingleGameModeType;
    struct Case { SingleGameModeType mode; int level, exp, leading; int levelAfter, expAfter, upper; };
    for (const Case &c :
         {Case{Advance, 12, 30, 4, 11, 170, 12}, Case{Advance, 12, 30, 1, 12, 110, 0}, Case{Advance, 12, 30, -1, 11, 170, 12},
          Case{Advance, 1, 0, -1, 1, 0, 0}, Case{Free, 9, 100, 1, 10, 0, 10}, Case{Free, 10, 20, 1, 10, 20, 0},
          Case{Free, 12, 30, 4, 12, 30, 0}, Case{SingleMatch, 15, 10, 4, 15, 0, 0}}) {
        db_ply_record statistics;
        statistics.MJ_Type = MJ_TYPE::CANTON, statistics.Level = c.level, statistics.ExpAtLevel = c.exp;
        Match match;
        match.singleGameModeType = c.mode, match.leading = c.leading;
        applyMatch(statistics, match);
        EXPECT_EQ(std::tuple(statistics.Level, statistics.ExpAtLevel, statistics.UpperLevel), std::tuple(c.levelAfter, c.expAfter, c.upper)) << c.level << " " << c.leading;
        EXPECT_EQ(statistics.Gameplayed_Free, c.mode == Free);
        EXPECT_EQ(statistics.Leading_4, c.leading == 4 || c.leading == -1);
    }
}

} // namespace
