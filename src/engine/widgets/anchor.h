// Anchor: keeps its object at an edge or corner of the canvas on any screen. The place in the layout file counts
// from that edge; a margin keeps clear of what televisions cut off.
#pragma once

#include "engine/scene/listed.h"
#include "engine/scene/scene_class.h"

class Anchor : public Listed<Anchor> {
public:
    Vec2 side{0};       // -1 left or bottom, 0 middle, 1 right or top
    Vec2 from{0};       // from there, in units
    bool stretch = false; // the object's widget or panel takes the canvas' size, less `from` on each side

    void place(Vec2 canvas);
};
