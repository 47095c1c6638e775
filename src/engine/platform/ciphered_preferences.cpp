#include "engine/platform/ciphered_preferences.h"

#include "base/log.h"
#include "engine/platform/preferences.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

namespace {

// A stored value is the text of a fresh start value, the seal and the enciphered text, in hexadecimal digits.
constexpr int kStart = 12, kSeal = 16;
constexpr int kRounds = 10000; // the password is long-lived and random: enough, and not felt at the start

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char *bytes(std::string &text) {
    return reinterpret_cast<unsigned char *>(text.data());
}

const unsigned char *bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char *>(text.data());
}

// The cipher, ready for the text that follows; the key's name is sealed with it.
Cipher begin(const unsigned char *cipherKey, std::string_view start, std::string_view name, bool encrypts) {
    Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int length = 0;
    if (!cipher || EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, cipherKey, bytes(start), encrypts) != 1 ||
        EVP_CipherUpdate(cipher.get(), nullptr, &length, bytes(name), static_cast<int>(name.size())) != 1)
        cipher.reset();
    return cipher;
}

std::string digits(std::string_view text) {
    std::string result;
    for (const unsigned char c : text)
        result.append({"0123456789abcdef"[c >> 4], "0123456789abcdef"[c & 15]});
    return result;
}

std::string fromDigits(const std::string &text) {
    std::string result(text.size() / 2 + 1, '\0');
    std::size_t length = 0;
    const bool read = OPENSSL_hexstr2buf_ex(bytes(result), result.size(), &length, text.c_str(), '\0') == 1;
    result.resize(read ? length : 0);
    return result;
}

} // namespace

CipheredPreferences::CipheredPreferences(Preferences &store, std::string_view password, std::string_view salt) : store_(store) {
    PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), bytes(salt), static_cast<int>(salt.size()), kRounds,
                      EVP_sha256(), static_cast<int>(cipherKey_.size()), cipherKey_.data());
}

void CipheredPreferences::set(std::string_view key, std::string_view value) {
    std::string start(kStart, '\0'), seal(kSeal, '\0'), hidden(value.size(), '\0');
    int length = 0;
    const bool random = RAND_bytes(bytes(start), kStart) == 1;
    const Cipher cipher = begin(cipherKey_.data(), start, key, true);
    if (random && cipher && EVP_CipherUpdate(cipher.get(), bytes(hidden), &length, bytes(value), static_cast<int>(value.size())) == 1 &&
        EVP_CipherFinal_ex(cipher.get(), bytes(hidden) + length, &length) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_GET_TAG, kSeal, seal.data()) == 1)
        store_.set(key, std::string_view(digits(start + seal + hidden)));
    else
        Log::error("a preference could not be enciphered and was not stored");
}

std::optional<std::string> CipheredPreferences::open(std::string_view key) const {
    const std::string stored = fromDigits(store_.text(key));
    if (stored.size() < kStart + kSeal)
        return std::nullopt;
    std::string seal = stored.substr(kStart, kSeal);
    const std::string_view hidden = std::string_view(stored).substr(kStart + kSeal);
    std::string value(hidden.size(), '\0');
    int length = 0;
    const Cipher cipher = begin(cipherKey_.data(), std::string_view(stored).substr(0, kStart), key, false);
    if (cipher && EVP_CipherUpdate(cipher.get(), bytes(value), &length, bytes(hidden), static_cast<int>(hidden.size())) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_SET_TAG, kSeal, seal.data()) == 1 &&
        EVP_CipherFinal_ex(cipher.get(), bytes(value) + length, &length) == 1)
        return value;
    return std::nullopt;
}

void CipheredPreferences::set(std::string_view key, int value) {
    set(key, std::string_view(Preferences::written(value)));
}

void CipheredPreferences::set(std::string_view key, float value) {
    set(key, std::string_view(Preferences::written(value)));
}

std::string CipheredPreferences::text(std::string_view key, std::string_view otherwise) const {
    return open(key).value_or(std::string(otherwise));
}

int CipheredPreferences::number(std::string_view key, int otherwise) const {
    return Preferences::read(text(key), otherwise);
}

float CipheredPreferences::fraction(std::string_view key, float otherwise) const {
    return Preferences::read(text(key), otherwise);
}
