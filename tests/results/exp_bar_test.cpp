// The animation ends with the level and experience that applyMatch computes for the match.
#include "data/records/data_context.h"
#include "data/records/match_result.h"
#include "results/exp_bar.h"

#include <gtest/gtest.h>

namespace {

struct Case {
    const char *name;
    int level, experience;    // before the match
    int highestLevel = level; // the bar shows this level even if the player has fallen below it
    SingleGameModeType mode = SingleGameModeType::Advance;
    int place;
    int shownLevel, shownExperience; // after the match; the experience is negative below the start of the shown level
    int levelLength = 200;           // the experience that leads from the level in which the bar ends to the next one
};

constexpr auto kFree = SingleGameModeType::Free;

class ExpBarTest : public testing::TestWithParam<Case> {};

// Place 1 brings 100 experience, and place 4 none. From level 10 on, it is 80 and -60. Half of the bar stands for one level, and its middle for the start
// of the shown one.
TEST_P(ExpBarTest, EndsWithTheResultOfTheMatch) {
    const Case &example = GetParam();
    DataContext context;
    const ScopedReplacement<DataContext> replacement(context);
    db_ply_record before;
    before.Level = example.level;
    before.ExpAtLevel = example.experience;
    before.UpperLevel = example.highestLevel;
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
    EXPECT_EQ(bar.level(), example.shownLevel);
    EXPECT_EQ(bar.exp(), example.shownExperience);
    EXPECT_NEAR(bar.fill(), 0.5 + 0.5 * example.shownExperience / example.levelLength, 0.001);
}

INSTANTIATE_TEST_SUITE_P(, ExpBarTest,
                         testing::Values(Case{.name = "noChange", .level = 7, .experience = 35, .place = 4, .shownLevel = 7, .shownExperience = 35, .levelLength = 150},
                                         Case{.name = "gainsALevel", .level = 3, .experience = 80, .place = 1, .shownLevel = 4, .shownExperience = 80, .levelLength = 100},
                                         Case{.name = "fallsBelowTheStartOfTheLevel", .level = 12, .experience = 30, .place = 4, .shownLevel = 12, .shownExperience = -30},
                                         Case{.name = "fallsFurther", .level = 10, .experience = 150, .highestLevel = 11, .place = 4, .shownLevel = 11, .shownExperience = -110},
                                         Case{.name = "losesALevel", .level = 11, .experience = 20, .highestLevel = 12, .place = 4, .shownLevel = 11, .shownExperience = -40},
                                         Case{.name = "risesAgain", .level = 10, .experience = 150, .highestLevel = 11, .place = 1, .shownLevel = 11, .shownExperience = 30},
                                         Case{.name = "cannotLoseEveryFifthLevel", .level = 15, .experience = 20, .place = 4, .shownLevel = 15, .shownExperience = 0},
                                         Case{.name = "stopsAtLevelTen", .level = 9, .experience = 100, .mode = kFree, .place = 1, .shownLevel = 10, .shownExperience = 0}),
                         [](const auto &info) { return info.param.name; });

} // namespace
