// The cipher of the files that the game keeps on the device: texts in, Base64 texts out. Rijndael with
// 256-bit blocks in CBC mode with PKCS#7 padding, under the key and vector that the build's settings give
// ("cipher.key" and "cipher.vector"); files are readable only between builds that share both.
#pragma once

#include "foundation/core/result.h"

#include <string>
#include <string_view>

class AES256 {
public:
    // Throws std::runtime_error when the settings hold no key: then the build cannot keep any file.
    static std::string AES_Encrypt(std::string_view text);
    // Texts may come from anybody: longer ones than any of the game's own are not even looked at.
    static constexpr std::size_t kLongest = 4 << 20;
    static Result<std::string> AES_Decrypt(std::string_view text);
};
