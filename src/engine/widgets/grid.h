// What arranges the objects in it. Grid: in cells of one size. Table: by their own sizes. Both do so before they are
// drawn next, or at once on request; objects that are switched off take no place.
#pragma once

#include "engine/scene/listed.h"
#include "engine/scene/scene_class.h"

class ChildLayout : public Listed<ChildLayout> {
public:
    bool repositionNow = true;
    void reposition();
    void onEnable() override;

protected:
    virtual void arrange() = 0;
};

class Grid : public ChildLayout {
public:
    Vec2 cell{120, 120};
    int perLine = 0; // 0: all in one line
    bool vertical = false; // lines run down instead of across
    bool centred = false;  // each line around the grid's place, instead of from there

protected:
    void arrange() override;
};

class Table : public ChildLayout {
public:
    int columns = 1;
    Vec2 gap{0, 8};

protected:
    void arrange() override;
};
