#include "base/random.h"

#include <gtest/gtest.h>

#include <climits>

TEST(Random, StaysInRangeAndRepeatsForTheSameSeed) {
    SeededRandom a(7), b(7);
    int counts[5] = {};
    for (int i = 0; i < 1000; ++i) {
        const int number = a.range(-2, 3);
        ASSERT_GE(number, -2);
        ASSERT_LT(number, 3);
        ASSERT_EQ(number, b.range(-2, 3));
        ++counts[number + 2];
    }
    for (int count : counts)
        EXPECT_GT(count, 120); // about 200 of 1000 for each of the five numbers
    EXPECT_EQ(a.range(4, 4), 4);
    EXPECT_LT(a.range(INT_MIN, INT_MAX), INT_MAX);
}
