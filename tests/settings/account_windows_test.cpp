#include "settings/account_windows.h"
#include "settings/ui_bug_report_panel.h"

#include <gtest/gtest.h>

// A code has 16 letters and digits: two letters, two digits for the batch (from 1), one for the type (1 to 3), and eleven random characters.
TEST(GiftCode, IsSplitIntoItsParts) {
    const struct {
        const char *code;
        int batch, type; // -1 if they are wrong
        bool isValid;
    } cases[] = {{"KV072ABCDEFGHIJK", 7, 2, true}, {"KV002ABCDEFGHIJK", -1, 2, true},  {"KV0A2ABCDEFGHIJK", -1, 2, true}, {"KV070ABCDEFGHIJK", 7, -1, true},
                 {"KV074ABCDEFGHIJK", 7, -1, true}, {"KV072ABCDEFGHIJ", 7, 2, false},  {"KV072ABCDEF#HIJK", 7, 2, false}, {"", -1, -1, false}};
    for (const auto &[code, batch, type, isValid] : cases) {
        EXPECT_EQ(UI_SerialCode_Input::serialcode_eventexchange(code), batch) << code;
        EXPECT_EQ(UI_SerialCode_Input::serialcode_SerialType_Check(code), type) << code;
        EXPECT_EQ(UI_SerialCode_Input::NameChecking(code), isValid) << code;
    }
    EXPECT_EQ(UI_SerialCode_Input::serialcode_Company_name("KV072ABCDEFGHIJK"), "KV");
}

TEST(Password, ConsistsOfEightLettersAndDigits) {
    EXPECT_TRUE(UI_SetPassword::Checking("abCD1234"));
    for (const char *wrong : {"", "abCD123", "abCD12345", "abCD 123", "abCD12é"})
        EXPECT_FALSE(UI_SetPassword::Checking(wrong)) << wrong;
}

TEST(Report, RejectsCharactersThatTheRequestCannotContain) {
    EXPECT_TRUE(UI_BUGReport_Panel::NameChecking("食糊沒有反應2"));
    for (const char *wrong : {"a#b", "why?", "a b", "it's"})
        EXPECT_FALSE(UI_BUGReport_Panel::NameChecking(wrong)) << wrong;
}
