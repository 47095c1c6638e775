// ScrollView: lets its panel's content be dragged, with momentum and a pull back at the ends. It scrolls only along
// its axis. Content shorter than the window rests at the start; without content nothing moves.
#pragma once

#include "engine/scene/scene_class.h"
#include "engine/widgets/panel.h"

class ScrollBar;

class ScrollView : public Component {
public:
    enum class Axis { Vertical, Horizontal, Both };
    Axis axis = Axis::Vertical;
    bool restrictWithinPanel = true;
    bool momentum = true;
    Ref<ScrollBar> verticalBar, horizontalBar;

    Panel *panel() const { return component<Panel>(); }
    bool isDragging() const { return pressed_ && dragged_; }
    void stop() { speed_ = Vec2(0); }

    // Moves the content; the window stays.
    void moveBy(Vec2 movement);
    // 0 is the start and 1 the end, along each axis.
    void setDragAmount(Vec2 amount);
    Vec2 dragAmount() const;
    // Puts the content back within its bounds at once, or in a short movement.
    bool restrict(bool instant);
    void updateScrollBars();
    // The rectangle around the active widgets in the panel, from the panel's place.
    std::optional<std::pair<Vec2, Vec2>> bounds() const;

    // The nearest one that holds an object.
    static ScrollView *above(const SceneObject &object);

    void press();
    void drag(Vec2 movement);
    void release();
    void wheel(float steps);
    void onFrame() override;
    void onEnable() override;
    void onDisable() override;

private:
    Vec2 alongAxis(Vec2 movement) const;
    // How far the content must move to lie within the window; 0 when it does.
    Vec2 correction() const;

    Vec2 speed_{0}, frameDrag_{0};
    bool pressed_ = false, dragged_ = false, pullingBack_ = false;
};

template <>
struct EnumNames<ScrollView::Axis> {
    static constexpr std::pair<std::string_view, ScrollView::Axis> kNames[] = {
        {"vertical", ScrollView::Axis::Vertical}, {"horizontal", ScrollView::Axis::Horizontal}, {"both", ScrollView::Axis::Both}};
};
