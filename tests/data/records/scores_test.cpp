// The sliding window of match scores, and the leaderboards with the player's own row in them.
#include "tests/data/records/records_fixture.h"

using testing::ElementsAre;

namespace {

class ScoresTest : public RecordsTest {
protected:
    ScoresTest() { signIn(7, "41-42"); }

    static std::vector<int> slots(const ScoreWindow &window, int first, int count) {
        std::vector<int> found;
        for (int i = 0; i < count; ++i)
            found.push_back(window.slot(first + i));
        return found;
    }
    // Sixteen slots of 1 to 16.
    static db_ply_score fullWindow(int count) {
        db_ply_score score;
        score.SetEmpty(0, 0);
        for (int i = 0; i < ScoreWindow::kSlots; ++i)
            score.slot(i) = i + 1;
        score.Tour_Count = count;
        return score;
    }
};

TEST_F(ScoresTest, EmptyRecordsBelongToTheSignedInPlayer) {
    db_ply_score season;
    season.SetEmpty(0, 3);
    EXPECT_EQ(season.ToNetString().substr(0, 17), "7;0;3;-2147483648");
    EXPECT_EQ(season.Tour_Count, 1);
    EXPECT_EQ(season.GetTotalScoreStr(), "-");
    db_ply_nametourment_score tournament;
    store.PlayerInfo = nullptr;
    tournament.SetEmpty(27, 0, 1);
    EXPECT_EQ(tournament.PLY_ID, 0);
    EXPECT_EQ(tournament.TourCount, 0);
    EXPECT_EQ(tournament.GetTotalScore_ZungJung(), 0);
}

TEST_F(ScoresTest, AMatchFillsTheWindowAndThenMovesIt) {
    db_ply_score score;
    score.SetEmpty(0, 0);
    for (int match = 1; match <= 8; ++match)
        score.SetCurrentScore(match);
    EXPECT_THAT(slots(score, 0, 8), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    EXPECT_EQ(score.Tour_Count, 1);
    EXPECT_EQ(score.Current_Score, kNoScore);
    EXPECT_EQ(score.GetTotalScoreStr(), "+36");
    EXPECT_EQ(score.GetTotalScore(10.5f), 45.5f);

    struct Step { int score, count, best, bestAfter; };
    for (const Step &step : {Step{9, 1, kNoScore, 44}, Step{-50, 2, 44, 44}, Step{0, 6, 1000, -11}, Step{0, 7, 1000, 1000}}) {
        score.Tour_Count = step.count;
        score.Current_Score = step.best;
        score.SetCurrentScore(step.score);
        EXPECT_EQ(score.Score_8, step.score);
        EXPECT_EQ(score.Tour_Count, step.count + 1);
        EXPECT_EQ(score.Current_Score, step.bestAfter) << step.score;
    }
    EXPECT_EQ(score.GetTotalScoreStr(), std::to_string(score.GetTotalScore()));
}

TEST_F(ScoresTest, ZungJungPlaysRoundsOfFour) {
    db_ply_score score = fullWindow(4);
    for (int match = 101; match <= 104; ++match)
        score.SetCurrentScore_ZungJung(match);
    EXPECT_THAT(slots(score, 0, 16), ElementsAre(5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 101, 102, 103, 104));
    EXPECT_EQ(score.Score_current4, 104);
    EXPECT_EQ(score.Tour_Count, 8);
    score.SetCurrentScore_ZungJung(9);
    EXPECT_THAT((std::vector{score.Score_current1, score.Score_current2, score.Score_current4}),
                ElementsAre(9, kNoScore, kNoScore));

    db_ply_score signs; // rounds of 16, -9, none and 4
    signs.SetEmpty(0, 3);
    signs.Score_1 = 16, signs.Score_5 = -10, signs.Score_6 = 1, signs.Score_16 = 4;
    EXPECT_DOUBLE_EQ(signs.GetTotalScore_ZungJung(), 3);

    score = fullWindow(14);
    score.Current_Score_ZungJung = 1e6;
    score.SetCurrentScore_ZungJung(1);
    EXPECT_DOUBLE_EQ(score.Current_Score_ZungJung, score.GetTotalScore_ZungJung());
}

TEST_F(ScoresTest, ARowTellsItsFormByItsLength) {
    for (const auto &[fields, form] : {std::pair(13, 0), {14, 0}, {15, -1}, {24, -1}, {25, 1}}) {
        const auto row = db_ply_score_rank::Parse(countedLine(fields));
        EXPECT_EQ(row ? row->IsZungJung : -1, form) << fields;
    }
    for (const auto &[text, total] : {std::pair("12", 12), {"3.5", 0}, {"24.0", 0}, {"x", kNoScore}, {"1e300", 0}}) {
        const auto row = db_ply_nametourment_rank::Parse(countedLine(25) + ";" + text + ";27;28");
        EXPECT_EQ(row->Total_Score, total) << text;
        EXPECT_EQ(row->Total_Score_ZungJung, StringExtension::ToDouble(text, kNoScore));
        EXPECT_EQ(row->GameMode, 0);
    }
}

class RankingTest : public ScoresTest {
protected:
    template <class Rank>
    static Rows<Rank> list(std::initializer_list<std::pair<int, int>> players, std::int32_t Rank::*total) {
        Rows<Rank> rows;
        for (const auto &[id, score] : players) {
            rows.push_back(std::make_shared<Rank>());
            rows.back()->PLY_ID = id;
            (*rows.back()).*total = score;
            rows.back()->rank = static_cast<int>(rows.size());
        }
        return rows;
    }
    template <class Rank>
    static std::string text(const Rows<Rank> &rows, std::int32_t Rank::*total) {
        std::string text;
        for (const auto &row : rows)
            text += std::to_string(row->rank) + ":" + std::to_string(row->PLY_ID) + "=" + std::to_string((*row).*total) + " ";
        return text;
    }
};

// Player 7 has this score in hand; the list is as the server sent it.
TEST_F(RankingTest, TheOwnRowJoinsALeaderboardWhereItRanks) {
    constexpr auto total = &db_ply_score_rank::Current_Score;
    struct Case { std::initializer_list<std::pair<int, int>> sent; int own; std::string shown; };
    for (const Case &c : {Case{{{1, 500}, {2, 300}}, 300, "1:1=500 2:2=300 "},
                          Case{{{1, 500}, {2, 300}}, 400, "1:1=500 2:7=400 3:2=300 "},
                          Case{{{1, 500}, {7, 200}, {2, 100}}, 400, "1:1=500 2:7=400 3:2=100 "},
                          Case{{{1, 500}, {7, 200}, {2, 100}}, 50, "1:1=500 2:7=200 3:2=100 "},
                          Case{{{1, 500}, {7, 200}}, 600, "1:7=600 2:1=500 "},
                          Case{{}, 600, ""}}) {
        store.SetScoreRankList(0, 1, list(c.sent, total));
        store.GetScore(0, 1)->Current_Score = c.own;
        store.GetScore(0, 1);
        EXPECT_EQ(text(store.GetScoreRank(0, 1), total), c.shown);
        EXPECT_EQ(text(store.GetScoreRank(0, 1), total), c.shown) << "asked again";
    }
    EXPECT_EQ(store.player_current_score_rank_temp(1)->PLY_Name, "41-42");
    EXPECT_EQ(store.player_current_score_rank_temp(2), nullptr);
    EXPECT_TRUE(store.GetScoreRank(5, 1).empty());
}

TEST_F(RankingTest, ZungJungKeepsTheServersOrder) {
    store.SetScoreRankList(0, 3, list({{1, 5}, {2, 3}}, &db_ply_score_rank::Current_Score));
    store.GetScore(0, 3)->Current_Score = 400;
    store.GetScore(0, 3);
    EXPECT_EQ(store.GetScoreRank(0, 3).size(), 2u);
    const auto score = db_ply_score::Parse_ZungJung("7;0;3;" + countedLine(22));
    store.SetScore(score);
    store.GetScore_ForZungJung(0, 3);
    EXPECT_EQ(slots(*store.player_current_score_rank_temp(3), 0, 20), slots(*score, 0, 20));
    EXPECT_EQ(store.player_current_score_rank_temp(3)->Current_Score_ZungJung, 21);

    auto rows = list({{1, 0}, {7, 0}}, &db_ply_nametourment_rank::Total_Score);
    for (const auto &row : rows)
        row->Mj_Type = 3;
    store.SetNameTourmentScoreRankList(27, rows);
    store.GetNameTourmentScore_ForZungJung(27, 0, 3);
    EXPECT_EQ(store.GetNameTourmentScoreRank(27), rows);
}

TEST_F(RankingTest, TournamentsMergeByTheirTotal) {
    constexpr auto total = &db_ply_nametourment_rank::Total_Score;
    store.SetNameTourmentScoreRankList(123456, list({{1, 500}, {2, 300}}, total));
    store.GetNameTourmentScore(123456, 0, 1)->Total_Score = 400;
    store.GetNameTourmentScore(123456, 0, 1);
    const auto shown = store.GetNameTourmentScoreRank(123456);
    EXPECT_EQ(text(shown, total), "1:1=500 2:7=400 3:2=300 ");
    EXPECT_THAT((std::vector{shown[1]->Event_ID, shown[1]->Mj_Type, shown[1]->GameMode}), ElementsAre(123456, 1, 0));
    EXPECT_TRUE(store.GetNameTourmentScoreRank(-1).empty());
}

TEST_F(RankingTest, OwnRowsArePresentOnceAsked) {
    EXPECT_FALSE(store.ScoreIsNull(0, 1));
    const auto made = store.GetScore(0, 1);
    EXPECT_TRUE(store.ScoreIsNull(0, 1));
    EXPECT_EQ(store.GetScore_ForZungJung(0, 1), made);
    auto other = std::make_shared<db_ply_score>(*made);
    store.GetScore(0, 2);
    store.SetScore(other);
    EXPECT_EQ(store.scores.size(), 2u);
    EXPECT_EQ(store.scores.back(), other);
    EXPECT_FALSE(store.NameTourmentScoreIsNull(27, 0, 1));
    store.SetNameTourmentScore(store.GetNameTourmentScore(27, 0, 1));
    EXPECT_EQ(store.nametourment_scores.size(), 1u);
}

TEST_F(RankingTest, ListsAndPlacesCarryTheTimeTheyCame) {
    const DateTime first = DateTimeWithZoneHK::Now();
    store.SetScoreRankNumber(-1, 0, 5);
    store.SetFanRankList(2, 1, Rows<db_ply_fan_rank>{std::make_shared<db_ply_fan_rank>()});
    store.SetMJTypeLvRankList(0, 1, {});
    clock.advance(60'000);
    EXPECT_EQ(store.scoreranknumber_RefeshTime.at("-1,0"), first);
    EXPECT_EQ(store.GetScoreRankNumber(-1, 0), 5);
    EXPECT_EQ(store.GetScoreRankNumber(0, 0), -1);
    EXPECT_EQ(store.fanrank_RefeshTime.at("2,1"), first);
    EXPECT_EQ(store.GetFanRank(2, 1).size(), 1u);
    EXPECT_TRUE(store.GetFanRank(1, 1).empty());

    // A whole table of levels stamps what is in it, one of fans nothing.
    store.SetMjtypeLvRankList({{0, {{2, {}}}}});
    store.SetFanRankList({});
    EXPECT_EQ(store.mjtypelvrank_RefeshTime.at("0,1"), first);
    EXPECT_EQ(store.mjtypelvrank_RefeshTime.at("0,2"), first + std::chrono::minutes(1));
    EXPECT_EQ(store.fanrank_RefeshTime.size(), 1u);

    EXPECT_EQ(store.NameTourmentGroupRank(27), std::nullopt);
    store.SetNameTourmentScoreGroupRankList(27, {});
    EXPECT_TRUE(store.NameTourmentGroupRank(27)->empty());
    EXPECT_EQ(store.GetNameTourmentScoreGroupNumber(27), -1);
}

TEST_F(RankingTest, ViewsOfTheLevelRankingAreNumberedAnew) {
    Rows<db_ply_record_rank> rows;
    for (int i = 0; i < 300; ++i) {
        rows.push_back(std::make_shared<db_ply_record_rank>());
        rows.back()->PLY_ID = i == 238 ? 7 : 1000 + i / 2;
        rows.back()->MJ_Type = i % 2;
    }
    store.SetRecordRankList(rows);
    const auto view = store.GetRecordRank(0, 1);
    EXPECT_EQ(view.size(), 100u);
    EXPECT_EQ(view.back()->rank, 100);
    EXPECT_EQ(view.back(), rows[199]);
    EXPECT_EQ(store.GetRecordRank_Self(0, 0), 10001); // the 120th of them
    rows[20]->PLY_ID = 7;
    EXPECT_EQ(store.GetRecordRank_Self(0, 0), 11);
    const auto players = store.GetRecordRank2();
    EXPECT_EQ(players[1]->PLY_ID, 1001);
    EXPECT_EQ(players.size(), 100u);
    EXPECT_EQ(store.GetRecordRank_Self(), -1);
}

} // namespace
