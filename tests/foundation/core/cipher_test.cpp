#include "foundation/core/aes256.h"

#include "base/files.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

#include <gtest/gtest.h>

namespace {

std::string fromHex(std::string_view digits) {
    std::string separated;
    for (std::size_t i = 0; i < digits.size(); i += 2)
        separated.append(i ? "-" : "").append(digits.substr(i, 2));
    std::string bytes;
    for (const std::string &byte : StringExtension::split(separated, "-"))
        bytes += static_cast<char>(std::stoi(byte, nullptr, 16));
    return bytes;
}

class CipherTest : public testing::Test {
protected:
    CipherTest() : lines_(StringExtension::split(Files().read(TEST_DATA "cipher.txt").value(), "\n")) {
        settings_.set("cipher.key", base64Encode(fromHex(lines_[1].substr(4))));
        settings_.set("cipher.vector", base64Encode(fromHex(lines_[2].substr(7))));
        BuildSettings::setCurrent(&settings_);
    }
    ~CipherTest() override { BuildSettings::setCurrent(previousSettings_); }

    std::vector<std::string> lines_;
    BuildSettings settings_;
    const BuildSettings *previousSettings_ = BuildSettings::setCurrent(nullptr);
};

// The reference file contains five texts, each in brackets and followed by a line with the encrypted text.
TEST_F(CipherTest, EncryptsAndDecryptsLikeTheReference) {
    int texts = 0;
    for (std::size_t i = 3; i + 1 < lines_.size(); i += 2, texts++) {
        const std::string text = lines_[i].substr(6, lines_[i].size() - 7), cipher = lines_[i + 1].substr(7);
        EXPECT_EQ(AES256::AES_Encrypt(text), cipher) << text;
        EXPECT_EQ(*AES256::AES_Decrypt(cipher), text);
    }
    EXPECT_EQ(texts, 5);
}

TEST_F(CipherTest, RejectsInvalidTextsAndMissingKeys) {
    const std::string encrypted = AES256::AES_Encrypt(std::string(40, 'x'));
    std::string bytes = *base64Decode(encrypted);
    bytes[40] ^= 1; // changes a single bit
    for (const std::string &invalid : {std::string("not Base64!"), std::string(), base64Encode(std::string(16, 'x')),
                                       base64Encode(bytes)}) {
        const auto read = AES256::AES_Decrypt(invalid);
        EXPECT_FALSE(read) << invalid;
        EXPECT_NE(read.error(), "");
    }
    // Longer texts than any file of the game are rejected.
    EXPECT_TRUE(AES256::AES_Decrypt(AES256::AES_Encrypt(std::string(3'000'000, 'x'))));
    EXPECT_FALSE(AES256::AES_Decrypt(AES256::AES_Encrypt(std::string(4'000'000, 'x'))));
    settings_.set("cipher.key", "");
    EXPECT_FALSE(AES256::AES_Decrypt(encrypted));
    EXPECT_THROW(AES256::AES_Encrypt("x"), std::runtime_error);
}

} // namespace
