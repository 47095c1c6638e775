// WidgetTouches: gives fingers and mouse to the colliders. A touch belongs to the topmost collider under it until it ends.
// It is a click when it ends there, unless it became a drag: of the object itself, or of the scroll view around it.
#pragma once

#include "engine/scene/ref.h"
#include "engine/scene/scene_object.h"
#include "engine/widgets/widget_order.h"

#include <vector>

class Input;
class ScrollView;
class WidgetSystem;
struct Touch;

class WidgetTouches {
public:
    static constexpr long long kMouse = -1, kAny = -2;

    WidgetTouches(const World &world, WidgetOrder &order) : world_(world), order_(order) {}

    void update(const Input &input, const WidgetSystem &canvas);
    void cancelAll();
    bool took(long long touch) const;
    Vec2 place() const { return place_; }

    SceneObject *objectAt(Vec2 canvasPlace);
    SceneObject *selected() const { return selected_; }
    void select(SceneObject *object);
    SceneObject *hovered() const { return hovered_; }

private:
    struct Pointer {
        long long id = 0;
        Vec2 start{0}, place{0};
        Ref<SceneObject> pressed;
        Ref<ScrollView> view; // that it drags
        bool taken = false, dragging = false, held = false, over = false;
    };

    const WidgetOrder::Target *targetAt(Vec2 place);
    Pointer &pointerOf(long long id);
    void touch(const Touch &touch, Vec2 place);
    void mouse(const Input &input, Vec2 place);
    void hover(SceneObject *object);

    void pressed(Pointer &pointer, Vec2 place);
    void moved(Pointer &pointer, Vec2 place);
    void released(Pointer &pointer, bool canceled);
    void clicked(SceneObject &object);
    void hold(Pointer &pointer, bool held);
    bool scroll(Pointer &pointer);
    bool isOn(const SceneObject &object, const Pointer &pointer);

    const World &world_;
    WidgetOrder &order_;
    std::vector<Pointer> pointers_;
    Ref<SceneObject> selected_, hovered_, lastClicked_;
    double lastClickAt_ = 0;
    Vec2 place_{0}, mousePlace_{0};
    bool mouseInUse_ = false;
};
