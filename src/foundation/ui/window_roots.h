// The roots of the scenes, as windows see them: each scene has one object that owns its windows and keeps one of them
// current. The roots live in higher rooms and register themselves here.
#pragma once

#include "engine/scene/component.h"

class UI_Control;

class WindowRoot : public Component {
public:
    // Closes the current window, if it agrees, and opens this one.
    virtual void SwitchWindow(UI_Control &window) = 0;
};

class WindowRoots {
public:
    enum Kind { Login, MainMenu, FinishGame, Table, kCount };
    static void set(Kind kind, Component *root) { roots()[kind] = root; }
    static Component *get(Kind kind) { return roots()[kind]; }
    // Asks the root of that kind, if there is one.
    static bool switchTo(Kind kind, UI_Control &window);

private:
    static Ref<Component> *roots();
};
