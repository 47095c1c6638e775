#include "settings/account_windows.h"
#include "settings/ui_bug_report_panel.h"

#include <gtest/gtest.h>

TEST(GiftCode, isReadByItsParts) {
    const auto code = UI_SerialCode_Input::read("KV072ABCDEFGHIJK");
    ASSERT_TRUE(code);
    EXPECT_EQ(code->company, "KV");
    EXPECT_EQ(code->batch, 7);
    EXPECT_EQ(code->type, 2);
    for (const char *wrong : {"", "KV072ABCDEFGHIJ", "KV002ABCDEFGHIJK", "KV0A2ABCDEFGHIJK", "KV070ABCDEFGHIJK", "KV074ABCDEFGHIJK", "KV072ABCDEF#HIJK"})
        EXPECT_FALSE(UI_SerialCode_Input::read(wrong)) << wrong;
}

TEST(Password, isEightLettersAndDigits) {
    EXPECT_TRUE(UI_SetPassword::Checking("abCD1234"));
    for (const char *wrong : {"", "abCD123", "abCD12345", "abCD 123", "abCD12é"})
        EXPECT_FALSE(UI_SetPassword::Checking(wrong)) << wrong;
}

TEST(Report, holdsNothingThatItsLineCannotCarry) {
    EXPECT_TRUE(UI_BUGReport_Panel::NameChecking("食糊沒有反應2"));
    for (const char *wrong : {"a#b", "why?", "a b", "it's"})
        EXPECT_FALSE(UI_BUGReport_Panel::NameChecking(wrong)) << wrong;
}
