#include "rules/number_helpers.h"

#include <gtest/gtest.h>

TEST(RomanConvertor, writesAndReads) {
    for (const auto &[number, roman] : {std::pair{9, "IX"}, {14, "XIV"}, {90, "XC"}, {1994, "MCMXCIV"}, {4000, "MMMM"}, {0, ""}}) {
        EXPECT_EQ(RomanConvertor::To(number), roman);
        EXPECT_EQ(RomanConvertor::From(roman), number);
    }
    EXPECT_EQ(RomanConvertor::From("IIX"), 10);
}
