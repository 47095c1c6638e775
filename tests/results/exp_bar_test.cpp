// The animation ends with the level and experience that applyMatch computes for the match.
#include "data/records/data_context.h"
#include "data/records/match_result.h"
#include "results/exp_bar.h"

#include <gtest/gtest.h>

namespace {

struct Case {
    const char *name;
    int level, exp, upper;
    SingleGameModeType mode;
    int place;
    int levelAfterMatch, expAfter;
    float fillAfter;
};
constexpr auto kFree = SingleGameModeType::Free, kAdvance = SingleGameModeType::Advance;

class ExpBarTest : public testing::TestWithParam<Case> {};

TEST_P(ExpBarTest, EndsWithTheResultOfTheMatch) {
    const Case &example = GetParam();
    DataContext context;
    const ScopedReplacement<DataContext> replacement(context);
    db_ply_record before;
    before.Level = example.level;
    before.ExpAtLevel = example.exp;
    before.UpperLevel = example.upper;
    MatchResult match;
    match.singleGameModeType = example.mode;
    match.leading = example.place;
    db_ply_record after = before;
    applyMatch(after, match);
    ExpBar bar(before, after, {});
    int frames = 0;
    while (bar.isMoving() && ++frames < 1000)
        bar.update(1.0f / 60);
    EXPECT_LT(frames, 1000);
    EXPECT_EQ(bar.level(), example.levelAfterMatch);
    EXPECT_EQ(bar.exp(), example.expAfter);
    EXPECT_NEAR(bar.fill(), example.fillAfter, 0.001f);
}

INSTANTIATE_TEST_SUITE_P(, ExpBarTest,
                         testing::Values(Case{"noChange", 7, 35, 7, kAdvance, 4, 7, 35, 0.617f}, Case{"gainsALevel", 3, 80, 3, kAdvance, 1, 4, 80, 0.9f},
                                         Case{"fallsBelowTheStartOfTheLevel", 12, 30, 12, kAdvance, 4, 12, -30, 0.425f},
                                         Case{"fallsFurtherBelowTheStart", 10, 150, 11, kAdvance, 4, 11, -110, 0.225f},
                                         Case{"losesALevel", 11, 20, 12, kAdvance, 4, 11, -40, 0.4f},
                                         Case{"risesAboveTheStartAgain", 10, 150, 11, kAdvance, 1, 11, 30, 0.575f},
                                         Case{"cannotLoseEveryFifthLevel", 15, 20, 15, kAdvance, 4, 15, 0, 0.5f},
                                         Case{"stopsAtLevelTenInFreeMatches", 9, 100, 9, kFree, 1, 10, 0, 0.5f}),
                         [](const auto &info) { return info.param.name; });

} // namespace
