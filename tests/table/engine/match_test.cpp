#include "table/engine/match_play.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

class EveryVariant : public testing::TestWithParam<MJ_TYPE> {};

// A match is stopped by an exception when it stands still, loses a point, or the mirror shows something else.
TEST_P(EveryVariant, playsWholeMatchesAndTheMirrorFollows) {
    for (const int level : {1, 60})
        for (const int seed : {0, 100, 900}) {
            std::ostringstream alone, mirrored;
            MatchOrder order;
            order.variant = GetParam();
            order.seed = seed;
            order.level = level;
            order.log = &alone;
            ASSERT_NO_THROW(playMatch(order)) << seed;
            order.mirror = true;
            order.log = &mirrored;
            ASSERT_NO_THROW(playMatch(order)) << seed;
            EXPECT_TRUE(alone.str() == mirrored.str()) << "level " << level << " seed " << seed;
        }
}

INSTANTIATE_TEST_SUITE_P(, EveryVariant, testing::ValuesIn(kVariants), [](const auto &info) { return std::string(enumName(info.param)); });

} // namespace
