// Anchor: keeps its object at an edge or corner of the widget that it stands in, or, in none, of the canvas: a button
// in the screen's corner on any screen, an arrow at the right end of a box of any width.
#pragma once

#include "engine/scene/listed.h"
#include "engine/scene/scene_class.h"

class Anchor : public Listed<Anchor> {
public:
    static constexpr float kMargin = 0.05f; // of the canvas, at each edge: what a television may cut off

    Vec2 side{0};         // -1 left or bottom, 0 middle, 1 right or top
    Vec2 from{0};         // units from there
    bool safe = true;     // counts from the canvas' margin instead of its very edge
    bool stretch = false; // the object's widget or panel takes all the room instead, less `from` on each side; of a high canvas, too

    void place(Vec2 canvas);
    void onEnable() override; // takes its place at once, for whoever points there
};
