#include "calls/scrambler.h"

#include "calls/api_request.h"

#include <gtest/gtest.h>

namespace {

const Scrambler &scrambler() {
    static const Scrambler kTwoKeys({"nnppvKPxwgwo6UeRNjEX2dU5K9SUBn6FT0rbot6LeynlJoyaED1CvT3xt5LpPMOB7o",
                                     "7poMPHVmRRxe2T2ic861xINxnxzEUpj5lgUb3uGuumQueEZyTcN61TlmdvcuD81myR"});
    return kTwoKeys;
}

TEST(Scrambler, RestoresEveryCharacterThatARequestCanContain) {
    SeededRandom random(7);
    std::string characters;
    for (char code = 28; code < 127; ++code)
        characters += code;
    for (int i = 0; i < 200; ++i) {
        const std::string text = characters.substr(static_cast<std::size_t>(random.range(0, 90))) + std::string(static_cast<std::size_t>(i), 'z');
        const std::string scrambled = scrambler().EncodeStr(text, random);
        EXPECT_EQ(scrambled.find(Scrambler::kEnd), std::string::npos);
        EXPECT_EQ(scrambler().DecodeStr(scrambled), text);
    }
    EXPECT_EQ(scrambler().EncodeStr("", random), "");
}

// "AB" with key 1, from its first character: 'A' + 'n' = 175 becomes 76 (L), and 'B' + 'n' = 176 becomes 77 (M). The checksum 153 is 76 + 77. Its length, 3,
// follows.
TEST(Scrambler, DecodesTheSharedFormatAndRejectsDamagedTexts) {
    EXPECT_EQ(scrambler().DecodeStr("M LM01153301"), "AB");
    for (const char *damaged : {"", "M LM01", "N LM01153301", "M LM01153300", "M LM01153361", "M LM01153001", "M LM00153301", "M LM51153301",
                                "M LM01154301", "M 01153301", "M LN01153301"})
        EXPECT_EQ(scrambler().DecodeStr(damaged), "") << damaged;
}

// Nothing marks the end of a request, but it ends with its checksum. Trying to decode a long text after each piece would take too much time.
TEST(Scrambler, DecodesAReceivedTextOnlyWhenItIsProbablyComplete) {
    SeededRandom random(3);
    const std::string request = ApiRequest{"2.00640", "pw", "s", 12, APIRequestFunc::Login, std::string(3000, 'x')}.text();
    const std::string scrambled = scrambler().EncodeStr(request, random);
    ScrambledText received;
    int decodingAttempts = 0;
    for (const char character : scrambled) {
        received.add({&character, 1});
        decodingAttempts += received.mayBeComplete();
    }
    EXPECT_TRUE(received.mayBeComplete());
    EXPECT_LT(decodingAttempts, 5);
    EXPECT_EQ(scrambler().DecodeStr(received.text()), request);
}

} // namespace
