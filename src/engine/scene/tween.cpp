#include "engine/scene/tween.h"

#include "engine/scene/world.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(Tween, delay, duration, curve, loop, group)
SCENE_FIELDS(TweenPosition, from, to)
SCENE_FIELDS(TweenRotation, from, to)
SCENE_FIELDS(TweenScale, from, to)
SCENE_CLASS(Shake)

// Returns how far an animation has moved its object, from 0 to 1, when `t` of its time is over. Overshoot goes beyond 1 and
// back.
float tweenCurve(TweenCurve curve, float t) {
    const float remaining = 1 - t;
    switch (curve) {
    case TweenCurve::Linear:
        return t;
    case TweenCurve::EaseOut:
        return 1 - remaining * remaining * remaining;
    case TweenCurve::EaseInOut:
        return t < 0.5f ? 4 * t * t * t : 1 - 4 * remaining * remaining * remaining;
    case TweenCurve::Overshoot:
        return 1 - remaining * remaining * (2.7f * remaining - 1.7f);
    }
    return t;
}

// Lets the animation run to its end or back to its start, from wherever it is. onFrame moves it while the tween is enabled.
void Tween::play(bool forward) {
    forward_ = forward;
    if (duration <= 0) {
        setFactor(forward ? 1.0f : 0.0f);
        setEnabled(false);
        return;
    }
    setEnabled(true);
}

void Tween::rewind() {
    setEnabled(false);
    forward_ = true;
    setFactor(0);
}

void Tween::setFactor(float factor) {
    factor_ = std::clamp(factor, 0.0f, 1.0f);
    apply(tweenCurve(curve, factor_));
}

// Moves the animation on. `factor_` is its progress, from 0 at the start to 1 at the end. Animations that go back and forth for
// ever are decorations, and have a clock of their own.
void Tween::onFrame() {
    const GameTime &time = World::current().time();
    const bool isDecoration = loop == TweenLoop::PingPong;
    const auto seconds = static_cast<float>(isDecoration ? std::min(time.decorationSeconds, GameTime::kMaxTweenSeconds) : time.tweenSeconds);
    if (isDecoration && seconds <= 0)
        return; // decorations are paused
    if (elapsedDelay_ < delay) {
        elapsedDelay_ += seconds;
        return;
    }
    if (duration <= 0) {
        play(forward_); // jumps to the end
        return;
    }
    const float next = factor_ + (forward_ ? seconds : -seconds) / duration;
    if (forward_ ? next < 1 : next > 0)
        setFactor(next);
    else
        reachEnd(forward_ ? 1.0f : 0.0f);
}

// Ends or repeats the animation. `end` is the end that it has reached: 1, or 0 if it ran backwards.
void Tween::reachEnd(float end) {
    switch (loop) {
    case TweenLoop::Once:
        setFactor(end);
        setEnabled(false); // first, because a callback may start the tween again
        finished();
        break;
    case TweenLoop::Loop:
        setFactor(1 - end);
        break;
    case TweenLoop::PingPong:
        setFactor(end);
        forward_ = end == 0;
        break;
    }
}

void TweenPosition::apply(float amount) {
    object().setLocalPosition(glm::mix(from, to, amount));
}

void TweenRotation::apply(float amount) {
    object().setLocalAngles(glm::mix(from, to, amount));
}

void TweenScale::apply(float amount) {
    object().setLocalScale(glm::mix(from, to, amount));
}

void Shake::play(float seconds, float strength, int timesPerSecond) {
    complete();
    originalPosition_ = object().localPosition();
    remainingSeconds_ = duration_ = seconds;
    strength_ = strength;
    secondsPerOffset_ = 1.0f / static_cast<float>(std::max(timesPerSecond, 1));
    secondsUntilNextOffset_ = 0;
}

void Shake::complete() {
    if (!isRunning())
        return;
    remainingSeconds_ = 0;
    object().setLocalPosition(originalPosition_);
}

// Moves the object to a random place near its own several times a second, less and less far away, and finally back.
void Shake::onFrame() {
    if (!isRunning())
        return;
    World &world = World::current();
    const auto seconds = static_cast<float>(world.time().tweenSeconds);
    if (seconds >= remainingSeconds_) {
        complete();
        return;
    }
    remainingSeconds_ -= seconds;
    secondsUntilNextOffset_ -= seconds;
    if (secondsUntilNextOffset_ <= 0) {
        secondsUntilNextOffset_ = secondsPerOffset_;
        const auto randomCoordinate = [&] { return static_cast<float>(world.random().unit() * 2 - 1); };
        offset_ = Vec3(randomCoordinate(), randomCoordinate(), randomCoordinate()) * strength_ * (remainingSeconds_ / duration_);
    }
    object().setLocalPosition(originalPosition_ + offset_);
}
