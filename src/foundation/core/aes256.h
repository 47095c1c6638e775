// AES256: encrypts texts for files and messages, and returns the result as Base64. In spite of its name, it uses Rijndael with
// 256-bit blocks, in CBC mode with PKCS#7 padding. The key and the initialization vector come from the build settings "cipher.key"
// and "cipher.vector", so only builds with the same settings can read each other's files.
#pragma once

#include "foundation/core/result.h"

#include <string>
#include <string_view>

class AES256 {
public:
    // Throws std::runtime_error if the settings have no valid key, because such a build cannot store anything.
    static std::string AES_Encrypt(std::string_view text);
    static constexpr std::size_t kMaxTextLength = 4 << 20; // longer than any text of the game
    // Rejects texts longer than kMaxTextLength, because they can come from another device.
    static Result<std::string> AES_Decrypt(std::string_view text);
};
