#include "engine/platform/input.h"

#include <algorithm>
#include <cmath>

namespace {

bool hasEnded(const Touch &touch) {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
}

} // namespace

void Input::setScreen(int width, int height) {
    width_ = width;
    height_ = height;
}

void Input::key(KeyCode key, bool down) {
    waiting_.push_back({Event::Key, static_cast<int>(index(key)), down, {}});
}

void Input::axis(int which, float value) {
    stick_[static_cast<std::size_t>(which)] = value;
}

void Input::moveMouse(Vec2 position) {
    nextMouse_ = position;
}

void Input::mouseButton(int button, bool down) {
    if (button >= 0 && button < 3)
        waiting_.push_back({Event::Button, button, down, {0, nextMouse_, {}, {}}});
}

void Input::touch(long long id, TouchPhase phase, Vec2 position) {
    hasTouch_ = true;
    waiting_.push_back({Event::Touched, 0, phase == TouchPhase::Began, {id, position, {}, phase}});
}

bool Input::apply(const Event &event) {
    const auto which = static_cast<std::size_t>(event.which);
    switch (event.kind) {
    case Event::Key:
        if (event.down ? up_[which] : down_[which])
            return false;
        if (held_[which] != event.down)
            (event.down ? down_ : up_)[which] = true;
        held_[which] = event.down;
        anyDown_ |= down_[which];
        return true;
    case Event::Button:
        if (event.down ? buttonsUp_[which] : buttonsDown_[which])
            return false;
        if (buttons_[which] != event.down)
            (event.down ? buttonsDown_ : buttonsUp_)[which] = true;
        buttons_[which] = event.down;
        mouse_ = event.touch.position;
        anyDown_ |= event.down;
        return true;
    case Event::Touched: {
        const bool begins = event.touch.phase == TouchPhase::Began;
        const auto own = std::find_if(touches_.begin(), touches_.end(), [&](const Touch &t) { return t.id == event.touch.id; });
        if (own == touches_.end()) {
            if (begins)
                touches_.push_back(event.touch);
            anyDown_ |= begins;
            return true;
        }
        if (begins) { // a finger with the number of an earlier one, whose end may never have been told
            if (!hasEnded(*own))
                own->phase = TouchPhase::Canceled;
            return false;
        }
        if (own->phase == TouchPhase::Began && hasEnded(event.touch))
            return false;
        if (hasEnded(*own))
            return true; // a late movement
        own->movement += event.touch.position - own->position;
        own->position = event.touch.position;
        if (own->phase != TouchPhase::Began)
            own->phase = event.touch.phase;
        return true;
    }
    }
    return true;
}

void Input::beginFrame() {
    down_.fill(false);
    up_.fill(false);
    buttonsDown_.fill(false);
    buttonsUp_.fill(false);
    anyDown_ = false;
    std::erase_if(touches_, hasEnded);
    for (Touch &touch : touches_) {
        touch.phase = TouchPhase::Stationary;
        touch.movement = Vec2(0);
    }
    // What would undo something of this frame waits for the next one, and so does all that came after it.
    std::size_t taken = 0;
    while (taken < waiting_.size() && apply(waiting_[taken]))
        ++taken;
    waiting_.erase(waiting_.begin(), waiting_.begin() + static_cast<std::ptrdiff_t>(taken));
    if (waiting_.empty())
        mouse_ = nextMouse_;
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
    auto held = held_;
    for (const Event &event : waiting_)
        if (event.kind == Event::Key)
            held[static_cast<std::size_t>(event.which)] = event.down;
    for (std::size_t i = 0; i < held.size(); ++i)
        if (held[i])
            key(static_cast<KeyCode>(i), false);
    stick_ = {};
}
