#include "base/random.h"

#include <gtest/gtest.h>

#include <climits>

TEST(Random, StaysInRangeAndRepeatsWithItsSeed) {
    SeededRandom a(7), b(7);
    int seen[5] = {};
    for (int i = 0; i < 1000; ++i) {
        const int number = a.range(-2, 3);
        ASSERT_GE(number, -2);
        ASSERT_LT(number, 3);
        ASSERT_EQ(number, b.range(-2, 3));
        ++seen[number + 2];
    }
    for (int count : seen)
        EXPECT_GT(count, 120);
    EXPECT_EQ(a.range(4, 4), 4);
    EXPECT_LT(a.range(INT_MIN, INT_MAX), INT_MAX);
}
