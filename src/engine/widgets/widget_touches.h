// WidgetTouches: gives fingers and mouse to the colliders. A touch belongs to the topmost collider under it until it ends.
// It is a click when it ends there, unless it became a drag: of the object itself, or of the scroll view around it.
//
// A press means what the player saw. What was opened or uncovered a moment ago is not pressed, for the finger was on its way
// to something else: it may only scroll there.
#pragma once

#include "engine/scene/ref.h"
#include "engine/scene/scene_object.h"
#include "engine/widgets/box.h"
#include "engine/widgets/widget_order.h"

#include <vector>

class Input;
class ScrollView;
class WidgetSystem;
struct Touch;

class WidgetTouches {
public:
    static constexpr long long kAny = -2;
    static constexpr double kSeen = 0.3;      // seconds until a player has seen what there is to press
    static constexpr double kQuickHand = 0.5; // and between two presses of which the second may not have looked

    WidgetTouches(const World &world, WidgetOrder &order) : world_(world), order_(order) {}

    void update(const Input &input, const WidgetSystem &canvas);
    void cancelAll();
    void uncover(const BoxCollider &collider); // which goes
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
        double since = 0;
        bool taken = false, dragging = false, held = false, over = false;
    };
    struct Uncovered {
        Box area;
        WidgetOrder::Rank below; // nothing that lies higher
        double at;
    };
    void uncover(const Box &area, const WidgetOrder::Rank &below);

    const WidgetOrder::Target *targetAt(Vec2 place);
    Pointer &pointerOf(long long id);
    void touch(const Touch &touch, Vec2 place);
    void mouse(const Input &input, Vec2 place);
    void hover(SceneObject *object);

    void pressed(Pointer &pointer, Vec2 place);
    bool wasSeen(const WidgetOrder::Target *target, Vec2 place);
    static bool standsSince(const SceneObject &object, double time);
    void dropWhatWent(Pointer &pointer);
    void moved(Pointer &pointer, Vec2 place);
    void released(Pointer &pointer, bool canceled);
    void clicked(SceneObject &object);
    void hold(Pointer &pointer, bool held);
    bool scroll(Pointer &pointer, Vec2 movement);
    bool isOn(const SceneObject &object, const Pointer &pointer);

    const World &world_;
    WidgetOrder &order_;
    std::vector<Pointer> pointers_;
    std::vector<Uncovered> uncovered_;
    Ref<SceneObject> selected_, hovered_, lastClicked_;
    double lastClickAt_ = 0, meantAt_ = -kQuickHand;
    Vec2 place_{0}, mousePlace_{0}, meant_{0}; // the last press that counted
    bool mouseInUse_ = false;
};
