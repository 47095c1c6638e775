// TableInput: what the player's finger, mouse or keys do at the table. Whichever was used last leads: with a pointer tiles
// are touched, with keys one tile or button has the focus.
#pragma once

#include "engine/platform/input.h"

class TableInput {
public:
    bool keyControl = false; // the keys lead
    bool keyConfirm = false; // a confirm key was pressed and nobody has taken it yet

    void frame();
    bool isClick() const;   // one finger or the mouse button is down, and no button took it
    bool isRelease() const; // nothing is down
    Vec2 pointer() const;
    bool goNext(); // one press leads on by one step, however long it is held

private:
    bool isHolding_ = false;
};
