// Seasons: each variant has one every month, which ranks players by their best total of eight matches in a row.
#include "tests/game_server/in_process_server.h"

#include "data/records/events.h"
#include "data/records/score_records.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using std::chrono::minutes;
using testing::ElementsAre;

// Three players who may play in the season of Korvane.
struct SeasonsTest : testing::Test {
    InProcessServer server;
    InProcessClient ann{server, "Ann"}, bob{server, "Bob"}, cid{server, "Cid"};

    SeasonsTest() {
        for (InProcessClient *client : {&ann, &bob, &cid})
            raiseLevel(server, *client, MJ_TYPE::Korvane);
    }
    struct Matches {
        int count = 1, points = 0;
        MJ_TYPE variant = MJ_TYPE::Korvane;
    };
    // Plays matches with the same result.
    void play(InProcessClient &client, const Matches &matches) {
        for (int match = 0; match < matches.count; ++match) {
            EXPECT_EQ(client.play(inVariant(matches.variant, kSeasonMatch), matches.points), "");
            server.wait(minutes(1));
        }
    }
    bool hasScore(InProcessClient &client) { return client.call(F::GetScore, modeAndVariant(MJ_TYPE::Korvane)) != ""; }
    db_ply_score score(InProcessClient &client, MJ_TYPE variant = MJ_TYPE::Korvane) { return client.fetch<db_ply_score>(F::GetScore, modeAndVariant(variant)); }
    std::string place(InProcessClient &client) { return client.call(F::GetLeaderboard_Score_Self, modeAndVariant(MJ_TYPE::Korvane)); }
    RecordList<db_ply_score_rank> ranking() { return ann.fetchList<db_ply_score_rank>(F::GetLeaderboard_Score, modeAndVariant(MJ_TYPE::Korvane)); }
};

std::vector<int> latestScores(const ScoreSlots &scores) {
    std::vector<int> latest;
    for (int i = 0; i < ScoreSlots::kNormalSlots; ++i)
        latest.push_back(scores.slot(i));
    return latest;
}

TEST_F(SeasonsTest, TheTotalConsistsOfTheBestEightMatchesInARow) {
    for (int match = 1; match <= 7; ++match)
        play(ann, {.points = 10 * match * kPointsPerScore + 99}); // 99 points are too few for another score of 1
    EXPECT_THAT(latestScores(score(ann)), ElementsAre(10, 20, 30, 40, 50, 60, 70, kNoScore));
    EXPECT_EQ(score(ann).Current_Score, kNoScore) << "there should be no total yet";
    EXPECT_EQ(place(ann), "-1");
    play(ann, {.points = -80 * kPointsPerScore - 99});
    EXPECT_THAT(latestScores(score(ann)), ElementsAre(10, 20, 30, 40, 50, 60, 70, -80)) << "-80.99 should be rounded towards zero";
    EXPECT_EQ(score(ann).Current_Score, 10 + 20 + 30 + 40 + 50 + 60 + 70 - 80);
    ann.call(F::PlayGame_Single, kSeasonMatch);
    ann.call(F::PlayFinish_Single, abandonedMatch(kSeasonMatch));
    EXPECT_THAT(latestScores(score(ann)), ElementsAre(20, 30, 40, 50, 60, 70, -80, -50)) << "an abandoned match should score at most -50";
    EXPECT_EQ(score(ann).Current_Score, 200) << "the previous total was better";
    play(ann, {.points = 90 * kPointsPerScore});
    EXPECT_EQ(score(ann).Current_Score, 30 + 40 + 50 + 60 + 70 - 80 - 50 + 90);
    EXPECT_EQ(score(ann).Tour_Count, 10) << "the number of matches";
}

TEST_F(SeasonsTest, OfEqualTotalsTheOlderOneRanksHigher) {
    play(ann, {.count = 8, .points = 20 * kPointsPerScore});
    for (InProcessClient *client : {&bob, &cid})
        play(*client, {.count = 8, .points = 30 * kPointsPerScore});
    play(bob, {.points = 30 * kPointsPerScore}); // reaches the same total again
    EXPECT_EQ(place(bob) + place(cid) + place(ann), "123");
    const auto listed = ranking();
    ASSERT_EQ(listed.size(), 3U);
    EXPECT_EQ(listed[0]->PLY_Name.text(), "Bob");
    EXPECT_EQ(listed[0]->Current_Score, 8 * 30);
    EXPECT_EQ(listed[0]->Tour_Count, 9);
}

TEST_F(SeasonsTest, EachSeasonBeginsWithoutScores) {
    EXPECT_EQ(ranking().size(), 0U);
    play(ann, {.count = 8, .points = 30 * kPointsPerScore});
    const auto seasons = ann.fetchList<db_evt_info>(F::GetEventInfo); // the current and the next one of each variant
    server.setTime("2026/06/01");
    EXPECT_FALSE(hasScore(ann));
    EXPECT_EQ(ranking().size(), 0U);
    EXPECT_EQ(place(ann), "-1");
    EXPECT_EQ(ann.fetchList<db_evt_info>(F::GetEventInfo)[0]->ID, seasons[1]->ID) << "the season should keep the id with which it was announced";
    play(ann, {.count = 8, .points = 10 * kPointsPerScore});
    EXPECT_EQ(score(ann).Current_Score, 8 * 10) << "the better total of May should not count any more";
}

// While the match is still running in the next season, the client shows the scores of the season that the match belongs to.
TEST_F(SeasonsTest, AMatchCountsForTheSeasonInWhichItStarted) {
    play(ann, {});
    raiseLevel(server, ann, MJ_TYPE::CANTON);
    ann.call(F::PlayGame_Single, inVariant(MJ_TYPE::CANTON, kSeasonMatch));
    EXPECT_EQ(score(ann).Tour_Count, 1) << "a match in another variant belongs to another season";
    ann.call(F::PlayFinish_Single, abandonedMatch(kSeasonMatch));
    server.setTime("2026/05/31 23:59");
    ann.call(F::PlayGame_Single, kSeasonMatch);
    server.setTime("2026/06/01 00:01");
    EXPECT_EQ(score(ann).Tour_Count, 1);
    ann.call(F::PlayFinish_Single, matchResult(kSeasonMatch, 2000));
    EXPECT_FALSE(hasScore(ann)) << "no match of the new season has been played";
}

// In Zung Jung, four matches are a block, which counts as the square root of its scores' sum. The total is that of the best four blocks in a row. The record has
// the scores of four complete blocks, and of the current one, which begins after 16 matches.
TEST_F(SeasonsTest, ZungJungAddsUpFourMatchesForEachScore) {
    raiseLevel(server, ann, MJ_TYPE::ZUNGJUNG);
    const std::string zungJung = modeAndVariant(MJ_TYPE::ZUNGJUNG);
    const auto fetchScore = [&] { return *db_ply_score::Parse_ZungJung(ann.call(F::GetScore, zungJung)); };
    const auto currentBlock = [&] {
        const db_ply_score score = fetchScore();
        return std::vector{score.Score_current1, score.Score_current2, score.Score_current3, score.Score_current4};
    };
    play(ann, {.count = 16, .points = 25, .variant = MJ_TYPE::ZUNGJUNG});
    EXPECT_THAT(currentBlock(), ElementsAre(kNoScore, kNoScore, kNoScore, kNoScore));
    EXPECT_EQ(fetchScore().Current_Score_ZungJung, 4 * 10) << "a block of 4 * 25 points should count 10";
    const Matches twoBetterMatches{.count = 2, .points = 100, .variant = MJ_TYPE::ZUNGJUNG};
    play(ann, twoBetterMatches);
    EXPECT_THAT(currentBlock(), ElementsAre(100, 100, kNoScore, kNoScore));
    EXPECT_EQ(fetchScore().Current_Score_ZungJung, 4 * 10) << "the block is not complete yet";
    play(ann, twoBetterMatches);
    EXPECT_EQ(fetchScore().Current_Score_ZungJung, 3 * 10 + 20) << "4 * 100 points should count 20";
    EXPECT_EQ(fetchScore().Score_12, 25);
    EXPECT_EQ(fetchScore().Score_13, 100) << "the complete block should have replaced the oldest one";
    EXPECT_THAT(currentBlock(), ElementsAre(100, 100, 100, 100)) << "it is listed twice until the next match";
    play(ann, {.points = 1, .variant = MJ_TYPE::ZUNGJUNG});
    EXPECT_THAT(currentBlock(), ElementsAre(1, kNoScore, kNoScore, kNoScore));
    EXPECT_EQ(fetchScore().Tour_Count, 21) << "the number of matches";
    EXPECT_EQ(ann.call(F::GetScoreList), "") << "the list does not contain this variant, whose scores have another format";
    EXPECT_EQ(ann.call(F::GetLeaderboard_Score_Self, zungJung), "1");
}

// The server accepts any result of an abandoned match, but limits the loss to ten million points. In CANTON, leaving a match costs at least 200.
TEST_F(SeasonsTest, HugeLossesDoNotOverflow) {
    raiseLevel(server, ann, MJ_TYPE::CANTON);
    const std::string match = inVariant(MJ_TYPE::CANTON, kSeasonMatch);
    for (const int points : {-2147483647, 0, 0, 0, 0, 0, 0, 0}) {
        EXPECT_EQ(ann.call(F::PlayGame_Single, match), "");
        EXPECT_EQ(ann.call(F::PlayFinish_Single, abandonedMatch(match, points)), "");
    }
    EXPECT_EQ(score(ann, MJ_TYPE::CANTON).Score_8, -200);
    EXPECT_EQ(score(ann, MJ_TYPE::CANTON).Current_Score, -10'000'000 - 7 * 200);
}

} // namespace
