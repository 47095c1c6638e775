#include "calls/envelope.h"
#include "calls/scrambler.h"

#include <gtest/gtest.h>

namespace {

const Scrambler &scrambler() {
    static const Scrambler kTwoKeys({"nnppvKPxwgwo6UeRNjEX2dU5K9SUBn6FT0rbot6LeynlJoyaED1CvT3xt5LpPMOB7o",
                                     "7poMPHVmRRxe2T2ic861xINxnxzEUpj5lgUb3uGuumQueEZyTcN61TlmdvcuD81myR"});
    return kTwoKeys;
}

TEST(Scrambler, EveryCharacterOfARequestComesBack) {
    SeededRandom random(7);
    std::string all;
    for (char code = 28; code < 127; ++code)
        all += code;
    for (int i = 0; i < 200; ++i) {
        const std::string text = all.substr(static_cast<std::size_t>(random.range(0, 90))) + std::string(static_cast<std::size_t>(i), 'z');
        const std::string scrambled = scrambler().EncodeStr(text, random);
        EXPECT_EQ(scrambled.find(Scrambler::kEnd), std::string::npos);
        EXPECT_EQ(scrambler().DecodeStr(scrambled), text);
    }
    EXPECT_EQ(scrambler().EncodeStr("", random), "");
}

// "AB" by key 1 from place 1: 'A' + 'n' = 175 is 76, 'B' + 'n' = 176 is 77.
TEST(Scrambler, HasTheLayoutThatTheOtherSideReads) {
    EXPECT_EQ(scrambler().DecodeStr("M LM01153301"), "AB");
    for (const char *damaged : {"", "M LM01", "N LM01153301", "M LM01153300", "M LM01153361", "M LM01153001", "M LM00153301", "M LM51153301",
                                "M LM01154301", "M 01153301", "M LN01153301"})
        EXPECT_EQ(scrambler().DecodeStr(damaged), "") << damaged;
}

TEST(Scrambler, AWholeTextIsKnownAtItsEnd) {
    SeededRandom random(3);
    const std::string request = ApiRequest{"2.00640", "pw", "s", 12, APIRequestFunc::Login, std::string(3000, 'x')}.text();
    const std::string scrambled = scrambler().EncodeStr(request, random);
    ScrambledText arriving;
    int worthDecoding = 0;
    for (const char character : scrambled) {
        arriving.add({&character, 1});
        worthDecoding += arriving.mayBeWhole();
    }
    EXPECT_TRUE(arriving.mayBeWhole());
    EXPECT_LT(worthDecoding, 5);
    EXPECT_EQ(scrambler().DecodeStr(arriving.text()), request);
}

TEST(Envelope, ARequestReadsAsItWasWritten) {
    const auto request = ApiRequest::read("2.00640#-1##0$700$E4-B8-AD#Linux#PC#id");
    ASSERT_TRUE(request);
    EXPECT_EQ(request->playerId, -1);
    EXPECT_EQ(request->func, APIRequestFunc::CreatePlayer);
    EXPECT_EQ(request->payload, "E4-B8-AD#Linux#PC#id");
    EXPECT_EQ(request->text(), "2.00640#-1##0$700$E4-B8-AD#Linux#PC#id");
    for (const char *no : {"", "2.00640#-1##0", "2.00640#-1##0$700", "2.00640#-1$700$", "#1#2#3$700$"})
        EXPECT_FALSE(ApiRequest::read(no)) << no;
    EXPECT_EQ(APIString::ErrorResponse(APIRequestFunc::Login, APIError::WrongPassword), "2$701$807");
}

} // namespace
