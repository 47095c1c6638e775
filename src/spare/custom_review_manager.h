// Custom_ReviewManager: lets the player rate the game in the app store. Only one request runs at a time. The game does not
// learn whether the player has written a review.
#pragma once

#include "engine/scene/shared_instance.h"

#include <string>

class Custom_ReviewManager : public Component {
public:
    static SharedInstance<Custom_ReviewManager> Share;
    void Request_Review();
    void onCreate() override { Share.registerFirst(*this); }

private:
    Task Request_ReviewFlow();
    Task LaunchReviewFlow(std::string info);
    bool clicked = false;
};
