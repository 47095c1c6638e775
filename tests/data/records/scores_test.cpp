// The scores of a player's latest matches.
#include "tests/data/records/records_fixture.h"

using testing::ElementsAre;

namespace {

class ScoresTest : public RecordsTest {
protected:
    ScoresTest() { signIn(7, "41-42"); }

    // Returns a record with the scores 1 to 16.
    static db_ply_score fullScores(int count) {
        db_ply_score score;
        score.SetEmpty(GameMode::Single, MJ_TYPE::Korvane);
        for (int i = 0; i < ScoreSlots::kZungJungSlots; ++i)
            score.slot(i) = i + 1;
        score.Tour_Count = count;
        return score;
    }
};

// The player with the id 7 is signed in. A record begins with the player, mode, variant and first score.
TEST_F(ScoresTest, EmptyRecordsBelongToTheSignedInPlayer) {
    db_ply_score season;
    season.SetEmpty(GameMode::Single, MJ_TYPE::ZUNGJUNG);
    EXPECT_TRUE(season.ToNetString().starts_with("7;0;3;" + std::to_string(kNoScore)));
    EXPECT_EQ(season.Tour_Count, 1) << "the count starts at 1, but at 0 in tournaments";
    EXPECT_EQ(season.GetTotalScoreStr(), "-");
    db_ply_nametourment_score tournament;
    context.player = {}; // nobody is signed in
    tournament.SetEmpty(27, GameMode::Single, MJ_TYPE::CANTON);
    EXPECT_EQ(tournament.PLY_ID, 0);
    EXPECT_EQ(tournament.TourCount, 0);
    EXPECT_EQ(tournament.GetTotalScore_ZungJung(), 0);
}

// Players are ranked by the best total of eight scores in a row (Current_Score). When Tour_Count reaches 7, the best total starts over, even if the
// new one is lower. After the last four steps, the totals are 44 (2 + 3 + … + 9), -8, -11 and -15.
TEST_F(ScoresTest, NewScoreReplacesTheOldestOnceAllSlotsAreFull) {
    db_ply_score score;
    score.SetEmpty(GameMode::Single, MJ_TYPE::Korvane);
    for (int match = 1; match <= 8; ++match)
        score.SetCurrentScore(match);
    EXPECT_THAT(slots(score, 0, 8), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    EXPECT_EQ(score.Tour_Count, 1);
    EXPECT_EQ(score.Current_Score, kNoScore);
    EXPECT_EQ(score.GetTotalScoreStr(), "+36");            // 1 + 2 + … + 8
    EXPECT_EQ(score.GetTotalScore(10.5f), 36 - 1 + 10.5f); // instead of the oldest score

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

// In Zung Jung, four consecutive matches are a block, which counts as the square root of its scores' sum. The current block has four slots of its own. When
// it is complete, it replaces the oldest block, and its own slots are cleared by the next match.
TEST_F(ScoresTest, ZungJungReplacesBlocksOfFourScores) {
    db_ply_score score = fullScores(4);
    for (int match = 101; match <= 104; ++match)
        score.SetCurrentScore_ZungJung(match);
    EXPECT_THAT(slots(score, 0, 16), ElementsAre(5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 101, 102, 103, 104));
    EXPECT_EQ(score.Score_current4, 104) << "the block should stay in its own slots, too";
    EXPECT_EQ(score.Tour_Count, 8);
    score.SetCurrentScore_ZungJung(9);
    EXPECT_THAT((std::vector{score.Score_current1, score.Score_current2, score.Score_current4}),
                ElementsAre(9, kNoScore, kNoScore));

    db_ply_score signs; // the blocks' sums are 16, -9, 0 and 4, so the total is 4 - 3 + 0 + 2
    signs.SetEmpty(GameMode::Single, MJ_TYPE::ZUNGJUNG);
    signs.Score_1 = 16, signs.Score_5 = -10, signs.Score_6 = 1, signs.Score_16 = 4;
    EXPECT_DOUBLE_EQ(signs.GetTotalScore_ZungJung(), 3);

    score = fullScores(14); // with the 15th match, the best total starts over, even if the new one is lower
    score.Current_Score_ZungJung = 1e6;
    score.SetCurrentScore_ZungJung(1);
    EXPECT_DOUBLE_EQ(score.Current_Score_ZungJung, score.GetTotalScore_ZungJung());
}

// Records of the variant Zung Jung contain more scores, and a total that can be a fraction. A record with a number of fields in between is invalid.
TEST_F(ScoresTest, NumberOfFieldsDecidesTheFormat) {
    for (const auto &[fields, form] : {std::pair(13, 0), {14, 0}, {15, -1}, {24, -1}, {25, 1}}) { // 1 for Zung Jung, -1 for an invalid record
        const auto record = db_ply_score_rank::Parse(numberedFields(fields));
        EXPECT_EQ(record ? record->IsZungJung : -1, form) << fields;
    }
    for (const auto &[text, total] : {std::pair("12", 12), {"3.5", 0}, {"24.0", 0}, {"x", kNoScore}, {"1e300", 0}}) {
        const auto record = db_ply_nametourment_rank::Parse(numberedFields(25) + ";" + text + ";27;28");
        EXPECT_EQ(record->Total_Score, total) << "a total with a decimal point should count as 0 here: " << text;
        EXPECT_EQ(record->Total_Score_ZungJung, StringExtension::ToDouble(text, kNoScore));
        EXPECT_EQ(record->GameMode, GameMode::Single);
    }
}

} // namespace
