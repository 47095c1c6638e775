#include "results/exp_bar.h"

#include <gtest/gtest.h>

namespace {

struct Case {
    const char *name;
    int level, exp, gain;
    bool upper, isProtected;
    int levelAfter;
    float fillAfter;
    const char *text;
};

class ExpBarAfter : public testing::TestWithParam<Case> {};

TEST_P(ExpBarAfter, theMatch) {
    const Case &match = GetParam();
    ExpBar bar(match.level, match.exp, match.gain, match.upper, match.isProtected, {});
    int frames = 0;
    while (bar.moves() && ++frames < 1000)
        bar.move(1.0f / 60);
    EXPECT_LT(frames, 1000);
    if (!bar.stands()) {
        EXPECT_EQ(bar.end().level, match.levelAfter);
        EXPECT_NEAR(bar.end().fill, match.fillAfter, 0.001f);
        EXPECT_EQ(bar.end().text, match.text);
    }
}

INSTANTIATE_TEST_SUITE_P(, ExpBarAfter,
                         testing::Values(Case{"stands", 3, 35, 0, false, false, 3, 0, ""}, Case{"risesALevel", 3, 80, 100, false, false, 4, 0.9f, "+80"},
                                         Case{"fallsBelowItsStart", 12, 30, -60, false, false, 12, 0.425f, "-30"},
                                         Case{"holdsAtEveryFifthLevel", 15, 0, -60, false, false, 15, 0, ""},
                                         Case{"endsAtTenInFreePlay", 9, 100, 100, false, true, 10, 0.5f, "+0"}),
                         [](const auto &info) { return info.param.name; });

} // namespace
