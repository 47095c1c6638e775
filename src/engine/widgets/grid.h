// Grid: sets its active children into cells of one size. Table: sets them below each other by their own heights.
// Both do so at their next update, or at once on request.
#pragma once

#include "engine/scene/event_list.h"
#include "engine/scene/scene_class.h"

class Grid : public Component {
public:
    Vec2 cell{120, 120};
    int perLine = 0; // 0: all in one line
    bool vertical = false; // lines run down instead of across
    bool centred = false;
    bool repositionNow = true;
    void reposition();
    void onFrame() override;
};

class Table : public Component {
public:
    int columns = 1;
    Vec2 gap{0, 8};
    bool repositionNow = true;
    void reposition();
    void onFrame() override;
};
