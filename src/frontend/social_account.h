// SocialAccount: links the player's account with an account at a social network. The player can then recover the game's account on
// another device, and an achievement is counted. The buttons for this are only visible if the server allows the network.
#pragma once

#include <functional>
#include <memory>

struct db_shr_mission;

class SocialAccount {
public:
    // Adds one to the progress of an achievement that is not earned in matches. `onDone` runs after the server's reply, or at once
    // if the achievement is complete or the definition is nullptr.
    static void countAchievementStep(const std::shared_ptr<db_shr_mission> &definition, std::function<void()> onDone);
    // Asks the player to sign in at the social network, links the accounts, counts the achievement and shows the result.
    static void bind(std::function<void()> onSuccess = nullptr);
    static bool canBind(); // whether the player's account is not linked yet
    // Replaces the account on this device by the one that is linked to the player's account at the social network.
    static void recover();

private:
    static void recoverAfterConfirmation();
};
