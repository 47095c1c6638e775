#include "spare/number_helpers.h"
#include "spare/record_parts.h"

#include <gtest/gtest.h>

TEST(RomanConvertor, ConvertsInBothDirections) {
    for (const auto &[number, roman] : {std::pair{9, "IX"}, {14, "XIV"}, {90, "XC"}, {1994, "MCMXCIV"}, {4000, "MMMM"}, {0, ""}}) {
        EXPECT_EQ(RomanConvertor::To(number), roman);
        EXPECT_EQ(RomanConvertor::From(roman), number);
    }
    EXPECT_EQ(RomanConvertor::From("IIX"), 10);
}

TEST(MathLib, InterpolatesFromTheClampedValueToTheMinimum) {
    EXPECT_FLOAT_EQ(MathLib::ClampLerp(0.6f, 0.2f, 0.5f), 0.35f); // halfway from 0.5 to 0.2
    EXPECT_FLOAT_EQ(MathLib::ClampLerp(7, 2, 10), 2);             // fractions above 1 count as 1
    EXPECT_FLOAT_EQ(MathLib::BoundedLerp(8, 5, 0.5f), 2.5f);
}

// The function decides whether the number is even; "!", "&" and "|" have no effect.
TEST(ConditionEvaluator, IgnoresOperators) {
    EXPECT_TRUE(ConditionEvaluator::Eval(ConditionEvaluator::fn, "!4&"));
    EXPECT_FALSE(ConditionEvaluator::Eval(ConditionEvaluator::fn, " 3|"));
}
