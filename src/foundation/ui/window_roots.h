// The roots of the scenes, as windows see them: each scene has one object that owns its windows and keeps one of them
// current. The roots live in higher rooms and register themselves here.
#pragma once

#include "engine/scene/component.h"

class UI_Control;
class WindowRoot;

class WindowRoots {
public:
    enum Kind { Login, MainMenu, FinishGame, Table, Replay, kCount };
    static void set(Kind kind, Component *root) { roots()[kind] = root; }
    static Component *get(Kind kind) { return roots()[kind]; }
    // Asks the root of that kind, if there is one.
    static bool switchTo(Kind kind, UI_Control &window);
    // The root that has the player's keys; none in a scene without one.
    static WindowRoot *current();

private:
    static Ref<Component> *roots();
};
