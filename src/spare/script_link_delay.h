// Script_LinkDelay: calls its linked object once after a delay in game time.
#pragma once

#include "engine/scene/world.h"

class Script_LinkServer : public Component {
public:
    virtual void CallFunction(int) {}
};

class Script_LinkDelay : public Component {
public:
    Ref<Script_LinkServer> link;
    double delay = 0; // remaining seconds

    void CallAfter(double seconds) {
        delay = seconds;
        setEnabled(true);
    }
    void onFrame() override {
        delay -= World::current().time().frameSeconds;
        if (delay > 0)
            return;
        setEnabled(false);
        if (link)
            link->CallFunction(0);
    }
};
