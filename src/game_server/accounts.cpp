#include "game_server/accounts.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>

namespace {

constexpr std::size_t kPasswordLength = 32, kSessionLength = 12;

std::string hexadecimal(std::span<const unsigned char> bytes) {
    constexpr std::string_view kDigits = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes)
        (text += kDigits[byte / 16]) += kDigits[byte % 16];
    return text;
}

} // namespace

std::string secretText(std::size_t length) {
    constexpr std::string_view kSigns = "ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789012345";
    static_assert(kSigns.size() <= 64);
    std::string text(length, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char *>(text.data()), static_cast<int>(length)) != 1)
        throw std::runtime_error("no random numbers for a password");
    for (char &sign : text)
        sign = kSigns[static_cast<unsigned char>(sign) % kSigns.size()];
    return text;
}

std::string digestOf(std::string_view text) {
    std::array<unsigned char, 32> digest{};
    EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_sha256(), nullptr);
    return hexadecimal(digest);
}

std::string stretched(const ChosenPassword &password, std::string_view salt) {
    constexpr std::uint64_t kCost = 1 << 14, kBlock = 8, kParallel = 1, kMemory = 64 << 20;
    const std::string ownSalt = std::string(salt) + std::to_string(password.player);
    std::array<unsigned char, 32> key{};
    if (EVP_PBE_scrypt(password.text.data(), password.text.size(), reinterpret_cast<const unsigned char *>(ownSalt.data()),
                       ownSalt.size(), kCost, kBlock, kParallel, kMemory, key.data(), key.size()) != 1)
        throw std::runtime_error("no memory for a password");
    return hexadecimal(key);
}

bool Account::load(std::int32_t id) {
    const Row row = database_->find("SELECT profile FROM player WHERE id = ?", id);
    if (!row)
        return false;
    profile.SetFromNetString(row.text(0));
    profile.SetPlaying_Game_None();
    return true;
}

void Account::save() { database_->change("UPDATE player SET profile = ? WHERE id = ?", profile.ToNetString(), profile.PLY_ID); }

void Account::create(HexName name, const std::string &origin) {
    // A profile that comes with an id keeps it.
    database_->change("INSERT INTO player (id, name, profile, origin) VALUES (nullif(?, 0), ?, '', ?)", profile.PLY_ID, name.sent(),
                      origin);
    profile.PLY_ID = static_cast<std::int32_t>(database_->newestId());
    profile.Name = std::move(name);
    save();
}

// Nobody has a thousand devices: whoever asks for passwords without end loses some, with what they have begun.
void Account::forgetDevices() {
    constexpr int kMost = 1000;
    if (!database_->change("DELETE FROM device WHERE player = ?1 AND password IN "
                           "(SELECT password FROM device WHERE player = ?1 LIMIT -1 OFFSET ?2 - 1)",
                           id(), kMost))
        return;
    database_->change("DELETE FROM announced WHERE player = ?1 AND device NOT IN (SELECT password FROM device WHERE player = ?1)", id());
    database_->change("DELETE FROM shown WHERE player = ?1 AND device NOT IN (SELECT password FROM device WHERE player = ?1)", id());
}

std::string Account::newPassword() {
    std::string password = secretText(kPasswordLength);
    forgetDevices();
    // A match that was left may be this very device's, begun under its last password.
    database_->change("INSERT INTO device (player, password, plays) "
                      "VALUES (?1, ?2, ifnull((SELECT max(id) FROM announced WHERE player = ?1), 0))",
                      id(), digestOf(password));
    return password;
}

std::string Account::signedIn(std::string password) {
    db_ply_info told = profile;
    told.Password = std::move(password);
    told.Session = secretText(kSessionLength);
    return told.ToNetString();
}
