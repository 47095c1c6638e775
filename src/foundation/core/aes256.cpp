#include "foundation/core/aes256.h"

#include "foundation/core/build_settings.h"
#include "foundation/core/rijndael.h"
#include "foundation/core/text_encoding.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

namespace {

constexpr std::size_t kBlockSize = Rijndael::kBytes;

struct Cipher {
    Rijndael rijndael;
    Rijndael::Block initializationVector;
};

std::optional<Cipher> cipherFromSettings() {
    const std::string key = BuildSettings::current().bytes("cipher.key");
    const std::string vector = BuildSettings::current().bytes("cipher.vector");
    if (key.size() != kBlockSize || vector.size() != kBlockSize)
        return std::nullopt;
    return Cipher{Rijndael(Rijndael::load(key)), Rijndael::load(vector)};
}

constexpr const char *kNoKey = "cipher: the build settings need a key and a vector of 32 bytes each";

// Returns 0 if the padding is invalid.
std::size_t paddingLength(std::string_view bytes) {
    const auto length = static_cast<unsigned char>(bytes.back());
    if (length == 0 || length > kBlockSize)
        return 0;
    const std::string_view padding = bytes.substr(bytes.size() - length);
    return std::all_of(padding.begin(), padding.end(), [&](char c) { return c == bytes.back(); }) ? length : 0;
}

} // namespace

// Encrypts a text and returns it as Base64. The text is padded to whole blocks with bytes that contain the number of padding
// bytes. Each block is combined with the encrypted one before it, so that equal blocks do not look alike.
std::string AES256::AES_Encrypt(std::string_view text) {
    const auto cipher = cipherFromSettings();
    if (!cipher)
        throw std::runtime_error(kNoKey);
    std::string bytes(text);
    const std::size_t padding = kBlockSize - text.size() % kBlockSize;
    bytes.append(padding, static_cast<char>(padding));
    Rijndael::Block previousBlock = cipher->initializationVector;
    for (std::size_t offset = 0; offset < bytes.size(); offset += kBlockSize) {
        Rijndael::xorWith(previousBlock, Rijndael::load(std::string_view(bytes).substr(offset)));
        previousBlock = cipher->rijndael.encrypt(previousBlock);
        Rijndael::store(previousBlock, &bytes[offset]);
    }
    return base64Encode(bytes);
}

// Decrypts a text that AES_Encrypt() has returned. It may come from another device, so nothing about it is taken for granted.
Result<std::string> AES256::AES_Decrypt(std::string_view text) {
    const auto cipher = cipherFromSettings();
    if (!cipher)
        return ReadError{kNoKey};
    if (text.size() > kMaxTextLength)
        return ReadError{"cipher: the text is too long"};
    auto bytes = base64Decode(text);
    if (!bytes)
        return ReadError{"cipher: the text is not Base64"};
    if (bytes->empty() || bytes->size() % kBlockSize != 0)
        return ReadError{"cipher: the length is not a whole number of blocks"};
    Rijndael::Block previousBlock = cipher->initializationVector;
    for (std::size_t offset = 0; offset < bytes->size(); offset += kBlockSize) {
        const Rijndael::Block block = Rijndael::load(std::string_view(*bytes).substr(offset));
        Rijndael::Block plain = cipher->rijndael.decrypt(block);
        Rijndael::xorWith(plain, previousBlock);
        previousBlock = block;
        Rijndael::store(plain, &(*bytes)[offset]);
    }
    const std::size_t padding = paddingLength(*bytes);
    if (padding == 0)
        return ReadError{"cipher: the padding is invalid"};
    return validUtf8(std::string_view(*bytes).substr(0, bytes->size() - padding));
}
