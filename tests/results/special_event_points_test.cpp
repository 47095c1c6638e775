#include "results/special_event_points.h"

#include <gtest/gtest.h>

TEST(SpecialEventPoints, ShowsTheBestTotalAfterEnoughMatches) {
    const auto text = [](const char *record, const char *setting, float points) { return specialEventPoints(record, setting, points).text; };
    EXPECT_EQ(text("", "-1,5", 70.5f), "70.5");                            // the second setting: five matches make a total
    EXPECT_EQ(text("1;2;3;4;2;10,20;0", "-1,5", 12), "12");                // the record ends with the number of matches, their points and the best total
    EXPECT_EQ(text("1;2;3;4;4;10,20,30,40,50;120", "-1,5", 70.5f), "210"); // 20 + 30 + 40 + 50 + 70; 70.5 is rounded to the even number
    EXPECT_EQ(text("1;2;3;4;4;10,20,30,40,50;300", "-1,5", 70.5f), "300");
    EXPECT_EQ(text("1;2;3;4;0;;", "-1,1", -5), "-5");
    EXPECT_FALSE(specialEventPoints("broken", "", 3).isTotal);
}
