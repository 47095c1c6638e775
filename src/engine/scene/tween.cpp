#include "engine/scene/tween.h"

#include "engine/scene/world.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(Tween, delay, duration, curve, loop, group)
SCENE_FIELDS(TweenPosition, from, to)
SCENE_FIELDS(TweenRotation, from, to)
SCENE_FIELDS(TweenScale, from, to)
SCENE_CLASS(Shake)

namespace {

// A stall is not made up for: the movement goes on where the player last saw it.
constexpr float kLongestStep = 0.1f;

// Falls on its end and bounces three times, each time lower.
float bounce(float t) {
    static constexpr struct {
        float until, middle, height;
    } kArcs[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {2.76f, 2.625f, 0.984375f}};
    t *= 2.75f;
    for (const auto &arc : kArcs)
        if (t < arc.until)
            return (t - arc.middle) * (t - arc.middle) + arc.height;
    return 1;
}

} // namespace

float tweenCurve(TweenCurve curve, float t) {
    const float left = 1 - t;
    switch (curve) {
    case TweenCurve::Linear:
        return t;
    case TweenCurve::EaseIn:
        return t * t * t;
    case TweenCurve::EaseOut:
        return 1 - left * left * left;
    case TweenCurve::EaseInOut:
        return t < 0.5f ? 4 * t * t * t : 1 - 4 * left * left * left;
    case TweenCurve::Overshoot:
        return 1 - left * left * (2.7f * left - 1.7f);
    case TweenCurve::Bounce:
        return bounce(t);
    }
    return t;
}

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

void Tween::onFrame() {
    const GameTime &time = World::current().time();
    const float passed = std::min(static_cast<float>(loop == TweenLoop::PingPong ? time.decorationSeconds : time.realFrameSeconds), kLongestStep);
    if (passed <= 0 && loop == TweenLoop::PingPong)
        return;
    if (waited_ < delay) {
        waited_ += passed;
        return;
    }
    if (duration <= 0) {
        play(forward_);
        return;
    }
    const float next = factor_ + (forward_ ? passed : -passed) / duration;
    if (forward_ ? next < 1 : next > 0)
        setFactor(next);
    else
        reachEnd(forward_ ? 1.0f : 0.0f);
}

void Tween::reachEnd(float end) {
    if (loop == TweenLoop::Loop) {
        setFactor(1 - end);
        return;
    }
    setFactor(end);
    if (loop == TweenLoop::PingPong) {
        forward_ = end == 0;
        return;
    }
    setEnabled(false);
    finished();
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
    home_ = object().localPosition();
    left_ = seconds_ = seconds;
    strength_ = strength;
    step_ = 1.0f / static_cast<float>(std::max(timesPerSecond, 1));
    untilNext_ = 0;
}

void Shake::complete() {
    if (left_ <= 0)
        return;
    left_ = 0;
    object().setLocalPosition(home_);
}

void Shake::onFrame() {
    if (left_ <= 0)
        return;
    const World &world = World::current();
    const float passed = std::min(static_cast<float>(world.time().realFrameSeconds), kLongestStep);
    if (passed >= left_) {
        complete();
        return;
    }
    left_ -= passed;
    if ((untilNext_ -= passed) <= 0) {
        untilNext_ = step_;
        const auto side = [] { return static_cast<float>(World::current().random().unit() * 2 - 1); };
        offset_ = Vec3(side(), side(), side()) * strength_ * (left_ / seconds_);
    }
    object().setLocalPosition(home_ + offset_);
}
