// Custom_ReviewManager: asks the store to let the player rate the game. One request runs at a time; nobody waits for it, and
// the game never learns what the player did.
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
