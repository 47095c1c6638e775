#include "engine/platform/input.h"

#include <algorithm>
#include <cmath>

namespace {

bool hasEnded(const Touch &touch) {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
}

bool isArrow(std::size_t key) {
    return key >= static_cast<std::size_t>(KeyCode::UpArrow) && key <= static_cast<std::size_t>(KeyCode::LeftArrow);
}

} // namespace

void Input::setScreen(int width, int height) {
    width_ = width;
    height_ = height;
}

void Input::key(KeyCode key, bool down) {
    waiting_.push_back({false, index(key), down, {}});
}

void Input::axis(int which, float value) {
    stick_[static_cast<std::size_t>(which)] = value;
}

void Input::moveMouse(Vec2 position) {
    nextMouse_ = position;
    waiting_.push_back({true, 0, false, {kMouse, position, {}, TouchPhase::Moved}});
}

void Input::mouseButton(int button, bool down) {
    if (button == 0)
        waiting_.push_back({true, 0, down, {kMouse, nextMouse_, {}, down ? TouchPhase::Began : TouchPhase::Ended}});
    key(static_cast<KeyCode>(static_cast<int>(KeyCode::MouseButton0) + button), down);
}

void Input::touch(long long id, TouchPhase phase, Vec2 position) {
    waiting_.push_back({true, 0, phase == TouchPhase::Began, {id, position, {}, phase}});
}

bool Input::apply(const Event &event) {
    if (!(event.isTouch ? apply(event.touch) : press(event.key, event.down)))
        return false;
    anyDown_ |= event.down;
    if (event.down && (event.key < index(KeyCode::MouseButton0) || event.key >= index(KeyCode::JoystickButton0)))
        keysLead_ = !event.isTouch;
    if (event.isTouch && event.touch.id == kMouse)
        mouse_ = event.touch.position;
    return true;
}

bool Input::press(std::size_t key, bool down) {
    if (held_[key] == down)
        return true;
    if (down ? up_[key] || !standsBeside(key) : down_[key])
        return false;
    held_[key] = down;
    (down ? down_ : up_)[key] = true;
    return true;
}

// Of this frame's presses. Two arrows are one direction.
bool Input::standsBeside(std::size_t key) const {
    for (std::size_t other = 0; other < down_.size(); ++other)
        if (down_[other] && !(isArrow(key) && isArrow(other)))
            return false;
    return true;
}

bool Input::apply(const Touch &told) {
    const auto own = std::ranges::find(touches_, told.id, &Touch::id);
    const bool begins = told.phase == TouchPhase::Began;
    if (own == touches_.end()) {
        if (begins)
            touches_.push_back(told);
        return true;
    }
    if (begins) { // a finger with the number of an earlier one, whose end may never have been told
        if (!hasEnded(*own))
            own->phase = TouchPhase::Canceled;
        return false;
    }
    if (own->phase == TouchPhase::Began)
        return false;
    if (hasEnded(*own))
        return true; // a late movement
    own->movement += told.position - own->position;
    own->position = told.position;
    own->phase = told.phase;
    return true;
}

void Input::beginFrame() {
    down_.fill(false);
    up_.fill(false);
    anyDown_ = false;
    std::erase_if(touches_, hasEnded);
    for (Touch &touch : touches_) {
        touch.phase = TouchPhase::Stationary;
        touch.movement = Vec2(0);
    }
    isUsed_ = !waiting_.empty() || !touches_.empty() || nextWheel_ != 0 || !nextTyped_.empty() || !composition_.empty() || stick_ != std::array{0.0f, 0.0f};
    // What would undo something of this frame waits for the next one, and so does all that came after it.
    std::size_t taken = 0;
    while (taken < waiting_.size() && apply(waiting_[taken]))
        ++taken;
    waiting_.erase(waiting_.begin(), waiting_.begin() + static_cast<std::ptrdiff_t>(taken));
    wheel_ = std::exchange(nextWheel_, 0.0f);
    typed_ = std::exchange(nextTyped_, {});
    updateAxes();
}

void Input::updateAxes() {
    const int keys[2] = {isHeld(KeyCode::RightArrow) - isHeld(KeyCode::LeftArrow), isHeld(KeyCode::UpArrow) - isHeld(KeyCode::DownArrow)};
    for (std::size_t i = 0; i < 2; ++i) {
        const int stick = std::abs(stick_[i]) > 0.5f ? (stick_[i] > 0 ? 1 : -1) : 0;
        const int now = keys[i] ? keys[i] : stick;
        axesDown_[i] = now != axes_[i] ? now : 0;
        axes_[i] = now;
    }
}

void Input::releaseAll() {
    // The system tells a finger that it took away as lifted, before or after this.
    std::erase_if(waiting_, [](const Event &event) { return event.isTouch; });
    for (const Touch &touch : touches_)
        waiting_.push_back({true, 0, false, {touch.id, touch.position, {}, TouchPhase::Canceled}});
    auto held = held_;
    for (const Event &event : waiting_)
        if (!event.isTouch)
            held[event.key] = event.down;
    for (std::size_t i = 0; i < held.size(); ++i)
        if (held[i])
            key(static_cast<KeyCode>(i), false);
    stick_ = {};
}
