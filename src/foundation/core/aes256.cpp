#include "foundation/core/aes256.h"

#include "foundation/core/build_settings.h"
#include "foundation/core/rijndael.h"
#include "foundation/core/text_encoding.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

namespace {

constexpr std::size_t kBlock = Rijndael::kBytes;

struct Cipher {
    Rijndael rijndael;
    Rijndael::Block vector;
};

std::optional<Cipher> settingsCipher() {
    const std::string key = BuildSettings::current().bytes("cipher.key");
    const std::string vector = BuildSettings::current().bytes("cipher.vector");
    if (key.size() != kBlock || vector.size() != kBlock)
        return std::nullopt;
    return Cipher{Rijndael(Rijndael::load(key)), Rijndael::load(vector)};
}

constexpr const char *kNoKey = "cipher: the build's settings hold no key and vector of 32 bytes";

// The length of the padding; 0 when it does not check.
std::size_t paddingOf(std::string_view bytes) {
    const auto length = static_cast<unsigned char>(bytes.back());
    if (length == 0 || length > kBlock)
        return 0;
    const std::string_view padding = bytes.substr(bytes.size() - length);
    return std::all_of(padding.begin(), padding.end(), [&](char c) { return c == bytes.back(); }) ? length : 0;
}

} // namespace

std::string AES256::AES_Encrypt(std::string_view text) {
    const auto cipher = settingsCipher();
    if (!cipher)
        throw std::runtime_error(kNoKey);
    std::string bytes(text);
    const std::size_t padding = kBlock - text.size() % kBlock;
    bytes.append(padding, static_cast<char>(padding));
    Rijndael::Block before = cipher->vector;
    for (std::size_t at = 0; at < bytes.size(); at += kBlock) {
        Rijndael::add(before, Rijndael::load(std::string_view(bytes).substr(at)));
        before = cipher->rijndael.encrypt(before);
        Rijndael::store(before, &bytes[at]);
    }
    return base64Encode(bytes);
}

Result<std::string> AES256::AES_Decrypt(std::string_view text) {
    const auto cipher = settingsCipher();
    if (!cipher)
        return ReadError{kNoKey};
    if (text.size() > kLongest)
        return ReadError{"cipher: the text is too long"};
    auto bytes = base64Decode(text);
    if (!bytes)
        return ReadError{"cipher: the text is not Base64"};
    if (bytes->empty() || bytes->size() % kBlock != 0)
        return ReadError{"cipher: the length is not a whole number of blocks"};
    Rijndael::Block before = cipher->vector;
    for (std::size_t at = 0; at < bytes->size(); at += kBlock) {
        const Rijndael::Block block = Rijndael::load(std::string_view(*bytes).substr(at));
        Rijndael::Block plain = cipher->rijndael.decrypt(block);
        Rijndael::add(plain, before);
        before = block;
        Rijndael::store(plain, &(*bytes)[at]);
    }
    const std::size_t padding = paddingOf(*bytes);
    if (padding == 0)
        return ReadError{"cipher: the padding does not check"};
    return validUtf8(std::string_view(*bytes).substr(0, bytes->size() - padding));
}
