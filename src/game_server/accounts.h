// Account: one player as the server keeps it. Its profile is the record that the client has, too; what is changed in it
// is written by save(). Passwords are kept as digests only: each device has a long random one of its own.
#pragma once

#include "base/random.h"
#include "data/records/attachment.h"
#include "data/records/player_info.h"
#include "game_server/database.h"

#include <optional>
#include <string>
#include <string_view>

class Account {
public:
    explicit Account(Database &database) : database_(&database) {}

    bool load(std::int32_t id); // false: there is none. Not with a match in progress, for each device has its own
    void save();
    void create(HexName name, const std::string &origin);

    std::int32_t id() const { return profile.PLY_ID; }
    // A further device's password, which is told only now.
    std::string newPassword();
    // The profile as a device gets it that signs in.
    std::string signedIn(std::string password);

    db_ply_info profile;

private:
    void forgetDevices();
    Database *database_;
};

// Letters and digits that nobody can guess.
std::string secretText(std::size_t length);
std::string digestOf(std::string_view text); // SHA-256
// A password that a person chose, made slow to guess: 40 ms for each try. Throws where memory is short.
struct ChosenPassword {
    std::string text;
    std::int32_t player = 0;
};
std::string stretched(const ChosenPassword &password, std::string_view salt);
