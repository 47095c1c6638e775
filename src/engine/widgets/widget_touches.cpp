#include "engine/widgets/widget_touches.h"

#include "engine/platform/input.h"
#include "engine/scene/world.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/widget_system.h"

#include <algorithm>

namespace {

// How far a pointer may stray, in units, before a press is a drag.
constexpr float kMouseSlack = 10, kTouchSlack = 24;
constexpr double kDoubleClick = 0.35; // seconds between the clicks
constexpr float kSameHand = 60;       // how far from each other a quick hand's presses fall

// Of the panels that two things stand in; places in the tree move.
bool liesAbove(const WidgetOrder::Rank &one, const WidgetOrder::Rank &other) {
    return std::lexicographical_compare(other.begin(), other.begin() + 3, one.begin(), one.begin() + 3);
}

} // namespace

const WidgetOrder::Target *WidgetTouches::targetAt(Vec2 place) {
    order_.refresh(world_);
    order_.updateClips();
    order_.updateAlphas();
    for (const WidgetOrder::Target &target : order_.targets())
        if (order_.takes(target, place))
            return &target;
    return nullptr;
}

SceneObject *WidgetTouches::objectAt(Vec2 canvasPlace) {
    const WidgetOrder::Target *target = targetAt(canvasPlace);
    return target ? &target->collider->object() : nullptr;
}

void WidgetTouches::cancelAll() {
    for (std::size_t i = 0; i < pointers_.size(); ++i)
        released(pointers_[i], true);
    hover(nullptr);
    select(nullptr);
}

bool WidgetTouches::took(long long touch) const {
    return std::any_of(pointers_.begin(), pointers_.end(),
                       [=](const Pointer &pointer) { return pointer.taken && (touch == kAny || touch == pointer.id); });
}

void WidgetTouches::select(SceneObject *object) {
    if (selected_ == object)
        return;
    const Ref<SceneObject> before = selected_;
    selected_ = object;
    if (before)
        before->select(false);
    if (selected_ && selected_ == object)
        selected_->select(true);
}

void WidgetTouches::hover(SceneObject *object) {
    if (hovered_ == object)
        return;
    const Ref<SceneObject> before = hovered_;
    hovered_ = object;
    if (before)
        before->hover(false);
    if (hovered_ && hovered_ == object)
        hovered_->hover(true);
}

WidgetTouches::Pointer &WidgetTouches::pointerOf(long long id) {
    for (Pointer &pointer : pointers_)
        if (pointer.id == id)
            return pointer;
    pointers_.push_back({});
    pointers_.back().id = id;
    return pointers_.back();
}

void WidgetTouches::uncover(const BoxCollider &collider) {
    const auto target = std::ranges::find(order_.targets(), &collider, &WidgetOrder::Target::collider);
    if (target != order_.targets().end())
        uncover(order_.shownPart(*target), target->rank);
}

void WidgetTouches::uncover(const Box &area, const WidgetOrder::Rank &below) {
    const double now = world_.time().watchedNow;
    std::erase_if(uncovered_, [=](const Uncovered &part) { return now - part.at >= kSeen; });
    uncovered_.push_back({area, below, now});
}

// Whether the player has seen what the press would reach: for kSeen it has been there, and nothing has lain over it.
bool WidgetTouches::wasSeen(const WidgetOrder::Target *target, Vec2 place) {
    const double now = world_.time().watchedNow;
    bool isNew = target && now - target->collider->shownSince() < kSeen, pressedBefore = false;
    for (const Uncovered &part : uncovered_)
        if (now - part.at < kSeen && part.area.contains(place) && !(target && liesAbove(target->rank, part.below)))
            (part.below == WidgetOrder::kTop ? pressedBefore : isNew) = true;
    const Box hand{place - kSameHand, place + kSameHand};
    if (isNew && now - meantAt_ < kQuickHand && hand.contains(meant_)) // its next press still means what was here before, too
        uncover(hand, WidgetOrder::kTop);
    if (isNew || pressedBefore)
        return false;
    meant_ = place;
    meantAt_ = now;
    return true;
}

bool WidgetTouches::standsSince(const SceneObject &object, double time) {
    const BoxCollider *collider = object.component<BoxCollider>();
    return object.active() && collider && collider->shownSince() < time;
}

// What was hidden under the finger is not pressed any more, even if it comes back.
void WidgetTouches::dropWhatWent(Pointer &pointer) {
    if (!pointer.pressed || standsSince(*pointer.pressed, pointer.since))
        return;
    hold(pointer, false);
    pointer.pressed = nullptr;
}

void WidgetTouches::update(const Input &input, const WidgetSystem &canvas) {
    // A pointer that was let go is remembered for one frame more, so that others see that a widget had it.
    std::erase_if(pointers_, [](const Pointer &pointer) { return pointer.over; });
    for (Pointer &pointer : pointers_)
        dropWhatWent(pointer);
    if (!canvas.inputEnabled())
        return;
    for (const Touch &finger : input.touches())
        touch(finger, canvas.toCanvas(finger.position));
    mouse(input, canvas.toCanvas(input.mouse()));
}

void WidgetTouches::touch(const Touch &touch, Vec2 place) {
    place_ = place;
    mouseInUse_ = touch.id == Input::kMouse;
    if (touch.phase == TouchPhase::Began) {
        pressed(pointerOf(touch.id), place);
        return;
    }
    moved(pointerOf(touch.id), place);
    if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled)
        released(pointerOf(touch.id), touch.phase == TouchPhase::Canceled);
}

void WidgetTouches::mouse(const Input &input, Vec2 place) {
    const bool held = std::ranges::find(input.touches(), Input::kMouse, &Touch::id) != input.touches().end();
    if (input.horizontalWentDown() != 0 || input.verticalWentDown() != 0)
        mouseInUse_ = false; // the keys light what they are on
    mouseInUse_ |= held || input.wheel() != 0 || place != mousePlace_;
    mousePlace_ = place;
    if (!mouseInUse_) {
        hover(nullptr);
        return;
    }
    if (!held) {
        place_ = place;
        hover(objectAt(place));
    }
    if (input.wheel() != 0 && hovered_) {
        if (ScrollView *view = ScrollView::above(*hovered_))
            view->wheel(input.wheel());
        if (hovered_)
            hovered_->wheel(input.wheel());
    }
}

// --- One pointer, from its press to its release.

void WidgetTouches::pressed(Pointer &pointer, Vec2 place) {
    const WidgetOrder::Target *target = targetAt(place);
    const bool seen = wasSeen(target, place);
    const Ref<SceneObject> object = target && (seen || !target->collider->object().takesDrags()) ? &target->collider->object() : nullptr;
    pointer = {pointer.id, place, place, object, nullptr, world_.time().watchedNow, target || !seen, !seen};
    // A list on the move is only stopped by a touch.
    for (ScrollView *view = object ? ScrollView::above(*object) : nullptr; view; view = view->outer())
        pointer.dragging |= view->isHeld() || view->stop();
    if (seen && (!target || target->collider->selects))
        select(object);
    hold(pointer, !pointer.dragging);
}

// Tells the pressed object whether it is held: while the finger is on it and scrolls nothing.
void WidgetTouches::hold(Pointer &pointer, bool held) {
    if (pointer.pressed && std::exchange(pointer.held, held) != held)
        pointer.pressed->press(held);
}

void WidgetTouches::moved(Pointer &pointer, Vec2 place) {
    const Vec2 movement = place - std::exchange(pointer.place, place), all = place - pointer.start;
    const Ref<SceneObject> object = pointer.pressed;
    if (pointer.view) {
        pointer.view->drag(movement);
    } else if (!object) {
        return;
    } else if (object->takesDrags()) {
        const float slack = pointer.id == Input::kMouse ? kMouseSlack : kTouchSlack;
        if (pointer.dragging ? movement != Vec2(0) : glm::length(all) > slack)
            object->drag(std::exchange(pointer.dragging, true) ? movement : all);
    } else if (!scroll(pointer, movement) && !pointer.dragging && movement != Vec2(0)) {
        hold(pointer, isOn(*object, pointer));
    }
}

// Begins to drag the nearest scroll view that moves in the pointer's direction, once it has gone far enough.
bool WidgetTouches::scroll(Pointer &pointer, Vec2 movement) {
    const float slack = pointer.id == Input::kMouse ? kMouseSlack : kTouchSlack;
    const Vec2 all = pointer.place - pointer.start;
    ScrollView *view = ScrollView::above(*pointer.pressed);
    while (view && (glm::length(view->alongAxis(all)) <= slack || !view->canScroll()))
        view = view->outer();
    if (!view)
        return false;
    if (view->isHeld()) { // by another finger, which goes on
        pointer.start = pointer.place;
        return false;
    }
    pointer.view = view;
    pointer.dragging = true;
    hold(pointer, false);
    view->beginDrag(all - movement);
    view->drag(movement);
    return true;
}

void WidgetTouches::released(Pointer &pointer, bool canceled) {
    if (std::exchange(pointer.over, true))
        return;
    dropWhatWent(pointer); // at a press that ended in this very frame
    if (const Ref<ScrollView> view = std::exchange(pointer.view, nullptr))
        view->endDrag();
    const Ref<SceneObject> object = pointer.pressed;
    const bool click = object && !canceled && !pointer.dragging && isOn(*object, pointer);
    hold(pointer, false);
    pointer.pressed = nullptr;
    if (object && pointer.dragging && object->takesDrags())
        object->dragEnd();
    if (object && click)
        clicked(*object);
}

void WidgetTouches::clicked(SceneObject &object) {
    const double now = world_.time().watchedNow;
    const bool second = lastClicked_ == &object && now - lastClickAt_ < kDoubleClick;
    lastClicked_ = second ? nullptr : &object;
    lastClickAt_ = now;
    const Ref<SceneObject> self = &object;
    object.click();
    if (self && second)
        self->doubleClick();
}

bool WidgetTouches::isOn(const SceneObject &object, const Pointer &pointer) {
    if (objectAt(pointer.place) == &object)
        return true;
    const BoxCollider *collider = object.component<BoxCollider>();
    if (glm::distance(pointer.place, pointer.start) > kTouchSlack || !collider || !collider->onCanvas().grown(kTouchSlack).contains(pointer.place))
        return false;
    // The finger has not moved, but the button has shrunk away from under it. Only what came over it counts.
    for (const WidgetOrder::Target &target : order_.targets())
        if (&target.collider->object() == &object || order_.takes(target, pointer.place))
            return &target.collider->object() == &object;
    return false;
}
