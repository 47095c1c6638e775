#include "foundation/core/string_extension.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <climits>
#include <cmath>

using testing::ElementsAre;
using testing::IsEmpty;
using S = StringExtension;

namespace {

enum class Fruit { Apple = 1, Pear = 2, Plum = 8 };
ENUM_NAMES(Fruit, Apple, Pear, Plum)

// The second argument is the default value, which is returned if the text is not a number of the requested size.
TEST(StringExtensionTest, ParsesIntegersOrReturnsTheDefault) {
    struct Case { std::string_view text; int value; };
    for (const auto &[text, value] : {Case{" 42 ", 42}, {"+42", 42}, {"-0", 0}, {"-2147483648", INT_MIN},
                                      {"2147483648", 9}, {"", 9}, {"x", 9}, {"4.0", 9}, {"1,000", 9}, {"0x10", 9},
                                      {"1 2", 9}, {"+-1", 9}, {"-", 9}, {"+", 9}})
        EXPECT_EQ(S::ToInt32(text, 9), value) << text;
    EXPECT_EQ(S::ToInt16("32768", 1), 1);
    EXPECT_EQ(S::ToByte("255", 1), 255);
    EXPECT_EQ(S::ToByte("-1", 1), 1);
    EXPECT_EQ(S::ToInt64("-9223372036854775808", 1), INT64_MIN);
}

TEST(StringExtensionTest, ParsesRealNumbersOrReturnsTheDefault) {
    struct Case { std::string_view text; double value; };
    for (const auto &[text, value] : {Case{" -1,234.5e1 ", -12345}, {".5", 0.5}, {"5.", 5}, {"1e-999", 0},
                                      {"-Infinity", -INFINITY}, {"1e999", 9}, {".", 9}, {"1e", 9}, {",1", 9},
                                      {"1.0.0", 9}, {"0x1p3", 9}, {"inf", 9}, {"", 9}})
        EXPECT_EQ(S::ToDouble(text, 9), value) << text;
    EXPECT_EQ(S::ToFloat("1e39", 9), 9);
    EXPECT_EQ(S::ToFloat("0.1", 9), 0.1f);
    EXPECT_TRUE(std::isnan(S::ToFloat("NaN", 9)));
}

TEST(StringExtensionTest, ParsesOtherTypes) {
    EXPECT_TRUE(S::ToBool(" TRUE ", false));
    EXPECT_FALSE(S::ToBool("1", false));
    EXPECT_EQ(S::ToChar(" ", u'x'), u' ');
    EXPECT_EQ(S::ToChar("中", u'x'), u'中');
    for (const char *text : {"", "ab", "😀"})
        EXPECT_EQ(S::ToChar(text, u'x'), u'x') << text;
    EXPECT_EQ(S::ToEnum<Fruit>(" Pear "), Fruit::Pear);
    EXPECT_EQ(static_cast<int>(S::ToEnum<Fruit>("Apple, Plum")), 1 | 8); // names are combined like bits
    EXPECT_EQ(S::ToEnum<Fruit>("8"), Fruit::Plum);
    for (const char *text : {"pear", "", "4294967297"}) // the last number needs more than 32 bits
        EXPECT_EQ(static_cast<int>(S::ToEnum<Fruit>(text)), 0) << text;
    EXPECT_THAT(S::ToVector3("(1, x, 3, 4)"), ElementsAre(1, 0, 3));
    EXPECT_THAT(S::ToVector3("(1, 2)"), ElementsAre(0, 0, 0));
    EXPECT_THAT(S::ToVector4("RGBA(1.0, 0.5, 0.0, 1.0)"), ElementsAre(1, 0.5f, 0, 1));
}

// The short form accepts ranges such as 3-5, and ignores duplicates and whatever is invalid.
TEST(StringExtensionTest, ParsesListsOfIntegers) {
    EXPECT_THAT(S::ToIntList("1##2", {"#"}, 9, SplitOptions::None), ElementsAre(1, 9, 2));
    EXPECT_THAT(S::ToIntList("", {"#"}, 9, SplitOptions::None), ElementsAre(9));
    EXPECT_THAT(S::ToIntList("", {"#"}, 9, SplitOptions::RemoveEmptyEntries), IsEmpty());
    EXPECT_THAT(S::ToIntList("1,3-5,3"), ElementsAre(1, 3, 4, 5));
    EXPECT_THAT(S::ToIntList("a,2, 7 ,5-3,-2,8-9-20"), ElementsAre(2, 7, 8, 9));
    EXPECT_THAT(S::ToIntList("2147483646-2147483647"), ElementsAre(INT_MAX - 1, INT_MAX));
    EXPECT_LE(S::ToIntList("0-2147483647").size(), 100'000u) << "a short text should not fill the memory";
}

// Names are sent in this form, because the protocol uses some characters for itself.
TEST(StringExtensionTest, ConvertsTextsToHexadecimalBytesAndBack) {
    EXPECT_EQ(S::UTF8Encode("é中A"), "C3-A9-E4-B8-AD-41");
    for (const char *text : {"", "A", "Zoë 陳 😀", "a,b;c-d\n"})
        EXPECT_EQ(S::UTF8Decode(S::UTF8Encode(text)), text);
    EXPECT_EQ(S::UTF8Decode("e4-b8-ad"), "中");
    EXPECT_EQ(S::UTF8Decode("041-FF"), "A\uFFFD");
    for (const char *text : {"41-4G", "41--42", "41-", "41- 42", "100", "-41", "+41"})
        EXPECT_EQ(S::TryUTF8Decode(text, "bad"), "bad") << text;
    EXPECT_EQ(S::TryUTF8Decode("", "bad"), "");
    EXPECT_EQ(S::UTF8Decode(std::optional<std::string>()), std::nullopt);
    EXPECT_EQ(UTF8Converter::UTF8ToString(std::nullopt), "");
}

TEST(StringExtensionTest, InvalidUtf8BecomesReplacementCharacters) {
    // An incomplete sequence gives one replacement character; bytes that cannot begin a sequence give one each.
    EXPECT_EQ(S::UTF8Decode("E4-B8-41"), "\uFFFDA");
    EXPECT_EQ(S::UTF8Decode("ED-A0-80"), "\uFFFD\uFFFD\uFFFD");
    EXPECT_EQ(S::UTF8Decode("C0-AF-F4-90"), "\uFFFD\uFFFD\uFFFD\uFFFD");
}

TEST(StringExtensionTest, Base64AndMd5) {
    for (const char *text : {"", "f", "fo", "foo", "陳"})
        EXPECT_EQ(S::Base64Decode(S::Base64Encode(text)), text);
    EXPECT_EQ(S::Base64Encode("fo"), "Zm8=");
    EXPECT_EQ(S::Base64Decode(" Zm\r\n8= "), "fo");
    for (const char *text : {"Zm8", "Zm8=Zm8=", "Z===", "Zm-8", "Zm8=="})
        EXPECT_EQ(S::Base64Decode(text), std::nullopt) << text;
    EXPECT_EQ(S::MD5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(S::MD5("12345678901234567890123456789012345678901234567890123456789012345678901234567890"),
              "57edf4a22be3c955ac49da2e2107b67a");
    EXPECT_EQ(S::MD5(std::string(56, 'a')), "3b0c8ac703f828b04c6c197006d17218");
}

TEST(StringExtensionTest, ReplacesAndFindsTexts) {
    EXPECT_EQ(S::Interpolate("{1}-{0}-{2}", "a", 7), "7-a-{2}");
    EXPECT_EQ(S::Interpolate("{0}{0}{1}", "{1}", "x"), "xxx");
    EXPECT_EQ(S::ReplaceAny("1::2::3", {"::"}, ":"), "1:2:3");
    EXPECT_EQ(S::ReplaceAny("abc", {"a", "xb"}, "x"), "xc");
    EXPECT_TRUE(S::ContainsAny("abc", {"x", "bc"}));
    EXPECT_FALSE(S::ContainsAny("abc", {}));
}

} // namespace
