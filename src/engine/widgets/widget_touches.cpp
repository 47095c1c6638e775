// What the widget system does with fingers and mouse.
#include "engine/scene/scene_file.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/widget_system.h"

#include <algorithm>

SCENE_FIELDS(BoxCollider, size, centre, selects)
SCENE_NAMED(BoxCollider, size, "touch") // where a widget beside it has a size too
SCENE_ELEMENT("touch", "BoxCollider")

namespace {

// How far a pointer may stray, in units, before a press is a drag.
constexpr float kMouseSlack = 10, kTouchSlack = 24;
constexpr double kDoubleClick = 0.35; // seconds between the clicks

} // namespace

Box BoxCollider::box() const {
    if (size != Vec2(0))
        return {centre - size / 2.0f, centre + size / 2.0f};
    if (const Widget *widget = component<Widget>())
        return {widget->low(), widget->high()};
    if (const Panel *panel = component<Panel>())
        return {panel->clipLow(), panel->clipHigh()};
    return {};
}

bool BoxCollider::contains(Vec2 canvasPlace) const {
    const Mat4 &world = object().worldMatrix();
    const glm::mat2 axes{Vec2(world[0]), Vec2(world[1])};
    if (glm::determinant(axes) == 0)
        return false;
    return box().contains(glm::inverse(axes) * (canvasPlace - Vec2(world[3])));
}

const WidgetSystem::Target *WidgetSystem::targetAt(Vec2 place) {
    refresh();
    updateClips();
    for (const Target &target : targets_) {
        const Group &group = groups_[static_cast<std::size_t>(target.group)];
        if (group.alpha > 0 && group.clip.contains(place) && target.collider->contains(place))
            return &target;
    }
    return nullptr;
}

SceneObject *WidgetSystem::objectAt(Vec2 canvasPlace) {
    const Target *target = targetAt(canvasPlace);
    return target ? &target->collider->object() : nullptr;
}

void WidgetSystem::setInputEnabled(bool enabled) {
    inputEnabled_ = enabled;
    if (enabled)
        return;
    for (std::size_t i = 0; i < pointers_.size(); ++i)
        released(pointers_[i], true);
    hover(nullptr);
    select(nullptr);
}

bool WidgetSystem::tookPointer(long long touch) const {
    return std::any_of(pointers_.begin(), pointers_.end(),
                       [=](const Pointer &pointer) { return pointer.taken && (touch == kAny || touch == pointer.id); });
}

void WidgetSystem::select(SceneObject *object) {
    if (selected_ == object)
        return;
    const Ref<SceneObject> before = selected_;
    selected_ = object;
    if (before)
        before->select(false);
    if (selected_ && selected_ == object)
        selected_->select(true);
}

void WidgetSystem::hover(SceneObject *object) {
    if (hovered_ == object)
        return;
    const Ref<SceneObject> before = hovered_;
    hovered_ = object;
    if (before)
        before->hover(false);
    if (hovered_ && hovered_ == object)
        hovered_->hover(true);
}

WidgetSystem::Pointer &WidgetSystem::pointerOf(long long id) {
    for (Pointer &pointer : pointers_)
        if (pointer.id == id)
            return pointer;
    pointers_.push_back({});
    pointers_.back().id = id;
    return pointers_.back();
}

void WidgetSystem::input() {
    // A pointer that was let go is remembered for one frame more, so that others see that a widget had it.
    std::erase_if(pointers_, [](const Pointer &pointer) { return pointer.over; });
    // What was hidden under the finger is not pressed any more, even if it comes back.
    for (Pointer &pointer : pointers_)
        if (pointer.pressed && !pointer.pressed->active())
            pointer.pressed = nullptr;
    if (!inputEnabled_)
        return;
    const Input &input = Input::current();
    for (const Touch &finger : input.touches())
        touch(finger);
    mouse(input);
}

void WidgetSystem::touch(const Touch &touch) {
    const Vec2 place = pointerPlace_ = toCanvas(touch.position);
    mouseInUse_ = false;
    if (touch.phase == TouchPhase::Began) {
        pressed(pointerOf(touch.id), place);
        return;
    }
    moved(pointerOf(touch.id), place);
    if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled)
        released(pointerOf(touch.id), touch.phase == TouchPhase::Canceled);
}

void WidgetSystem::mouse(const Input &input) {
    const Vec2 place = toCanvas(input.mouse());
    const bool held = input.mouseHeld() || input.mouseWentUp();
    mouseInUse_ |= held || input.wheel() != 0 || place != mousePlace_;
    mousePlace_ = place;
    if (!mouseInUse_) {
        hover(nullptr);
        return;
    }
    pointerPlace_ = place;
    if (input.mouseWentDown())
        pressed(pointerOf(kMouse), place);
    else if (held)
        moved(pointerOf(kMouse), place);
    if (input.mouseWentUp())
        released(pointerOf(kMouse), false);
    if (!held)
        hover(objectAt(place));
    if (input.wheel() != 0 && hovered_) {
        if (ScrollView *view = ScrollView::above(*hovered_))
            view->wheel(input.wheel());
        if (hovered_)
            hovered_->wheel(input.wheel());
    }
}

void WidgetSystem::pressed(Pointer &pointer, Vec2 place) {
    const Target *target = targetAt(place);
    pointer = {pointer.id, place, place, target ? &target->collider->object() : nullptr, nullptr, target != nullptr};
    const Ref<SceneObject> object = pointer.pressed;
    // A list on the move is only stopped by a touch.
    for (ScrollView *view = object ? ScrollView::above(*object) : nullptr; view; view = view->outer())
        pointer.dragging |= view->stop();
    if (!target || target->collider->selects)
        select(object);
    if (object && !pointer.dragging)
        object->press(true);
}

void WidgetSystem::moved(Pointer &pointer, Vec2 place) {
    const Vec2 movement = place - std::exchange(pointer.place, place), all = place - pointer.start;
    const Ref<SceneObject> object = pointer.pressed;
    if (!object)
        return;
    if (pointer.view) {
        pointer.view->drag(movement);
        return;
    }
    const float slack = pointer.id == kMouse ? kMouseSlack : kTouchSlack;
    if (object->takesDrags()) {
        if (pointer.dragging ? movement != Vec2(0) : glm::length(all) > slack)
            object->drag(std::exchange(pointer.dragging, true) ? movement : all);
        return;
    }
    for (ScrollView *view = ScrollView::above(*object); view; view = view->outer())
        if (glm::length(view->alongAxis(all)) > slack && view->canScroll()) {
            if (!pointer.dragging)
                object->press(false);
            pointer.dragging = true;
            pointer.view = view;
            view->beginDrag();
            view->drag(all);
            return;
        }
}

void WidgetSystem::released(Pointer &pointer, bool canceled) {
    if (std::exchange(pointer.over, true))
        return;
    const Ref<SceneObject> object = std::exchange(pointer.pressed, nullptr);
    if (const Ref<ScrollView> view = std::exchange(pointer.view, nullptr)) {
        view->endDrag();
        return;
    }
    if (!object)
        return;
    const bool dragged = pointer.dragging, click = !canceled && !dragged && endsOn(*object, pointer);
    object->press(false);
    if (object && dragged && object->takesDrags())
        object->dragEnd();
    if (object && click)
        clicked(*object);
}

void WidgetSystem::clicked(SceneObject &object) {
    const double now = world_.time().realNow;
    const bool second = lastClicked_ == &object && now - lastClickAt_ < kDoubleClick;
    lastClicked_ = second ? nullptr : &object;
    lastClickAt_ = now;
    const Ref<SceneObject> self = &object;
    object.click();
    if (self && second)
        self->doubleClick();
}

bool WidgetSystem::endsOn(const SceneObject &object, const Pointer &pointer) {
    if (objectAt(pointer.place) == &object)
        return true;
    if (glm::distance(pointer.place, pointer.start) > kTouchSlack)
        return false;
    // The finger has not moved, but the button has shrunk away from under it. Only what came over it counts.
    for (const Target &target : targets_)
        if (&target.collider->object() == &object || target.collider->contains(pointer.place))
            return &target.collider->object() == &object;
    return false;
}
