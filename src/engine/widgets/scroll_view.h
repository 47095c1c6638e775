// ScrollView: lets its panel's content be dragged, with momentum and a pull back at the ends. It scrolls only along
// its axis. Content shorter than the window rests at the start; without content nothing moves.
//
//     <scroll name="List" view="800 600">
//       <table> … the rows … </table>
//       <scrollbar name="verticalBar" …/>        stands still although it is in there
//     </scroll>
#pragma once

#include "engine/scene/scene_class.h"
#include "engine/widgets/box.h"
#include "engine/widgets/grid.h"
#include "engine/widgets/panel.h"

class ScrollBar;

class ScrollView : public ChildLayout {
public:
    enum class Axis { Vertical, Horizontal, Both };
    Axis axis = Axis::Vertical;
    bool restrictWithinPanel = true;
    bool momentum = true;
    Vec2 padding{0}; // room that the content keeps to the window's edges
    float wheelStep = 200; // units for each notch of the wheel
    Ref<ScrollBar> verticalBar, horizontalBar;

    Panel *panel() const { return component<Panel>(); }
    // From the first movement of the finger or wheel until the content has come to rest.
    bool isDragging() const { return dragged_ || speed_ != Vec2(0) || byWheel_ != Vec2(0) || pullingBack_; }
    bool isHeld() const { return dragged_; } // by a finger
    bool stop(); // where it is; false when it as good as rested

    // Moves the content; the window stays.
    void moveBy(Vec2 movement);
    // 0 is the start and 1 the end, along each axis.
    void setDragAmount(Vec2 amount);
    Vec2 dragAmount() const;
    // Puts the content back within its bounds at once, or in a short movement. False when it lies within them.
    bool restrict(bool instant);
    void updateScrollBars(); // done by itself whenever the content moves

    // Around the active widgets in the panel, from the panel's place.
    std::optional<Box> bounds() const;
    bool canScroll() const; // there is more than the window shows
    Vec2 alongAxis(Vec2 movement) const;

    // The nearest one through which an object can be dragged, and the next one around this.
    static ScrollView *above(const SceneObject &object);
    ScrollView *outer() const;

    void beginDrag(Vec2 before); // the way that the finger had gone until it was a drag
    void drag(Vec2 movement);
    void endDrag();
    void wheel(float steps);

    void onCreate() override;
    void onFrame() override;
    void onDisable() override;

protected:
    void arrange() override;

private:
    // How far the content must move to lie within the window; 0 when it does.
    Vec2 correction() const;
    void glide(float seconds);
    Vec2 frameSpeed(); // of the finger, since the last frame

    Vec2 speed_{0}, frameDrag_{0};
    Vec2 byWheel_{0}; // the way that it still has to go
    float frameBefore_ = 0; // seconds
    bool dragged_ = false, pullingBack_ = false;
};

// An area outside of a scroll view that drags its content too.
class ScrollArea : public Component {
public:
    Ref<ScrollView> view;
};

ENUM_NAMES(ScrollView::Axis, Vertical, Horizontal, Both)
