// The scores of a player's latest matches.
#include "tests/data/records/records_fixture.h"

using testing::ElementsAre;

namespace {

class ScoresTest : public RecordsTest {
protected:
    ScoresTest() { signIn(7, "41-42"); }

    // Returns a record with the scores 1 to 16. `tourCount` is the number of totals that they have had.
    static db_ply_score fullScores(int tourCount) {
        db_ply_score score;
        score.SetEmpty(GameMode::Single, MJ_TYPE::Korvane);
        for (int i = 0; i < ScoreSlots::kZungJungSlots; ++i)
            score.slot(i) = i + 1;
        score.Tour_Count = tourCount;
        return score;
    }
};

// The player with the id 7 is signed in. A record begins with the player, mode, variant and first score.
TEST_F(ScoresTest, EmptyRecordsBelongToTheSignedInPlayer) {
    db_ply_score season;
    season.SetEmpty(GameMode::Single, MJ_TYPE::ZUNGJUNG);
    EXPECT_TRUE(season.ToNetString().starts_with("7;0;3;" + std::to_string(kNoScore)));
    EXPECT_EQ(season.Tour_Count, 1) << "the first total, which is complete after eight matches, is already counted";
    EXPECT_EQ(season.GetTotalScoreStr(), "-");
    db_ply_nametourment_score tournament;
    context.player = {}; // nobody is signed in
    tournament.SetEmpty(27, GameMode::Single, MJ_TYPE::CANTON);
    EXPECT_EQ(tournament.PLY_ID, 0);
    EXPECT_EQ(tournament.TourCount, 0) << "tournaments do not count the first total";
    EXPECT_EQ(tournament.GetTotalScore_ZungJung(), 0);
}

// Players are ranked by their best total of eight scores in a row (Current_Score). Tour_Count is the number of these totals. By the rules of the ranking,
// the 7th replaces the best one even if it is lower. In the four steps, the totals are 44 (2 + 3 + … + 9), -8, -11 (the 7th) and -15.
TEST_F(ScoresTest, NewScoreReplacesTheOldestOnceAllSlotsAreFull) {
    db_ply_score score;
    score.SetEmpty(GameMode::Single, MJ_TYPE::Korvane);
    for (int match = 1; match <= 8; ++match)
        score.SetCurrentScore(match);
    EXPECT_THAT(slots(score, 0, 8), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    EXPECT_EQ(score.Tour_Count, 1);
    EXPECT_EQ(score.Current_Score, kNoScore) << "the best total should not be set before the ninth match";
    EXPECT_EQ(score.GetTotalScoreStr(), "+36");            // 1 + 2 + … + 8
    EXPECT_EQ(score.GetTotalScore(10.5f), 36 - 1 + 10.5f); // as if 10.5 had replaced the oldest score

    struct Step { int score, count, best, bestAfter; };
    for (const Step &step : {Step{9, 1, kNoScore, 44}, Step{-50, 2, 44, 44}, Step{0, 6, 1000, -11}, Step{0, 7, 1000, 1000}}) {
        score.Tour_Count = step.count;
        score.Current_Score = step.best;
        score.SetCurrentScore(step.score);
        EXPECT_EQ(score.Score_8, step.score);
        EXPECT_EQ(score.Tour_Count, step.count + 1);
        EXPECT_EQ(score.Current_Score, step.bestAfter) << step.score;
    }
    EXPECT_EQ(score.GetTotalScoreStr(), std::to_string(score.GetTotalScore())) << "only totals above 0 need a sign";
}

// In Zung Jung, four consecutive matches are a block. A record contains the latest four complete blocks, here the scores 1 to 16, and the current block in
// the slots Score_current1 to 4. When it is complete, it replaces the oldest block. The next match begins a new one.
TEST_F(ScoresTest, ZungJungReplacesBlocksOfFourScores) {
    db_ply_score score = fullScores(/*tourCount=*/4); // after a multiple of four, a new block begins
    for (int match = 101; match <= 104; ++match)
        score.SetCurrentScore_ZungJung(match);
    EXPECT_THAT(slots(score, 0, 16), ElementsAre(5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 101, 102, 103, 104));
    EXPECT_EQ(score.Score_current4, 104) << "the current block should stay until the next match";
    EXPECT_EQ(score.Tour_Count, 4 + 4);
    score.SetCurrentScore_ZungJung(9);
    EXPECT_THAT((std::vector{score.Score_current1, score.Score_current2, score.Score_current4}), ElementsAre(9, kNoScore, kNoScore));
}

// A block of four scores counts as the square root of its sum. Players are ranked by their best total (Current_Score_ZungJung). By the rules of the ranking,
// the 15th total replaces the best one even if it is lower.
TEST_F(ScoresTest, ZungJungAddsTheSquareRootsOfItsBlocks) {
    db_ply_score score;
    score.SetEmpty(GameMode::Single, MJ_TYPE::ZUNGJUNG);
    score.Score_1 = 16, score.Score_5 = -10, score.Score_6 = 1, score.Score_16 = 4; // in the blocks 1, 2, 2 and 4
    EXPECT_DOUBLE_EQ(score.GetTotalScore_ZungJung(), 4 - 3 + 0 + 2);

    score = fullScores(/*tourCount=*/14); // the next total is the 15th
    score.Current_Score_ZungJung = 1e6;
    score.SetCurrentScore_ZungJung(/*score=*/1); // of the next match
    EXPECT_DOUBLE_EQ(score.Current_Score_ZungJung, score.GetTotalScore_ZungJung());
}

// Records of the variant Zung Jung contain more scores than others. A record with a number of fields in between is invalid.
TEST_F(ScoresTest, NumberOfFieldsDecidesTheFormat) {
    constexpr int kInvalid = -1, kNormal = 0, kZungJung = 1;
    for (const auto &[fields, format] : {std::pair(13, kNormal), {14, kNormal}, {15, kInvalid}, {24, kInvalid}, {25, kZungJung}}) {
        const auto record = db_ply_score_rank::Parse(fieldsNumbered1To(fields));
        EXPECT_EQ(record ? record->IsZungJung : kInvalid, format) << fields;
    }
}

// The total is the field 26 of 28. It is stored as a fraction and as an integer. The integer is 0 if the text is a fraction ("24.0") or too
// large. Servers send "x" for "no score".
TEST_F(ScoresTest, ZungJungTotalCanBeAFraction) {
    for (const auto &[text, integer] : {std::pair("12", 12), {"3.5", 0}, {"24.0", 0}, {"x", kNoScore}, {"1e300", 0}}) {
        const auto record = db_ply_nametourment_rank::Parse(fieldsNumbered1To(25) + ";" + text + ";27;28");
        EXPECT_EQ(record->Total_Score, integer) << text;
        EXPECT_EQ(record->Total_Score_ZungJung, StringExtension::ToDouble(text, kNoScore));
        EXPECT_EQ(record->GameMode, GameMode::Single) << "the default, because these records do not contain the mode";
    }
}

} // namespace
