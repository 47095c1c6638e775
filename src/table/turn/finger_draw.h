// FingerDraw: a draw on which much depends. The drawn tile lies apart under a finger until that was pushed up: by a drag, or
// by itself after a tap or a press of the confirm key. Until then the hand is locked.
#pragma once

#include "engine/scene/math.h"
#include "engine/scene/task.h"

#include <functional>

class Playing;

class FingerDraw {
public:
    explicit FingerDraw(Playing &table) : table_(table) {}

    bool isDrawing() const { return drawing_; }
    void decide(); // after the check of an own turn
    void frame();
    void stop();
    // In a replay the finger rises by itself before the winner's tile is shown.
    Task ReplayFingerAction(std::function<void()> action);

private:
    bool isWorthIt() const;
    void forgetPresses();
    void move(float height);
    float push();
    void end();

    Playing &table_;
    bool drawing_ = false, rising_ = false;
    float step_ = 1;      // of a push that speeds up
    float travelled_ = 0; // since the finger went down
    float place_ = 0;     // where it was
    int press_ = 0;       // that pushes; 0: none
    int before_ = 0;      // presses up to this one mean something else
};
