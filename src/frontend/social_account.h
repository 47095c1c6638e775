// SocialAccount: the player's account and that of a social network. Binding them lets the player find the account again on
// another device and counts for an achievement. The buttons that lead here show only while the server allows the network.
#pragma once

#include <functional>
#include <memory>

struct db_shr_mission;

class SocialAccount {
public:
    // One step of an achievement that has no progress of its own in a match. `then` runs once the server has answered, and
    // at once when there is nothing to count.
    static void advance(const std::shared_ptr<db_shr_mission> &definition, std::function<void()> then);
    // Signs in, binds, counts, and says how it went. `then` runs after a success.
    static void bind(std::function<void()> then = nullptr);
    static bool mayBind(); // this device's account has none yet
    static void recover(); // signs in; the account that is bound takes the place of this one

private:
    static void takeOver();
};
