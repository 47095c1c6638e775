#include "engine/stage/animation.h"

#include "engine/scene/world.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(Animation, speed)

const AnimationClip *Animation::clip(std::string_view name) const {
    for (const AnimationClip &clip : clips_)
        if (name.empty() || clip.name == name)
            return &clip;
    return nullptr;
}

bool Animation::play(std::string_view name) {
    current_ = clip(name);
    time_ = current_ && speed < 0 ? current_->length() : 0;
    if (current_)
        apply();
    return current_ != nullptr;
}

float Animation::normalizedTime() const {
    return current_ && current_->length() > 0 ? time_ / current_->length() : 0;
}

void Animation::setNormalizedTime(float time) {
    if (!current_)
        return;
    time_ = time * current_->length();
    apply();
}

void Animation::onFrame() {
    if (!current_)
        return;
    time_ += static_cast<float>(World::current().time().frameSeconds) * speed;
    const float length = current_->length();
    const bool over = !current_->loop && (speed < 0 ? time_ <= 0 : time_ >= length);
    if (current_->loop && length > 0)
        time_ -= std::floor(time_ / length) * length;
    else
        time_ = std::clamp(time_, 0.0f, length);
    apply();
    if (over)
        current_ = nullptr;
}

void Animation::apply() {
    const auto &keys = current_->keys;
    if (keys.empty())
        return;
    const auto next = std::upper_bound(keys.begin(), keys.end(), time_, [](float time, const auto &key) { return time < key.time; });
    const auto &to = next == keys.end() ? keys.back() : *next;
    const auto &from = next == keys.begin() ? keys.front() : *(next - 1);
    const float part = to.time > from.time ? (time_ - from.time) / (to.time - from.time) : 1;
    object().setLocalPosition(glm::mix(from.position, to.position, part));
    object().setLocalAngles(glm::mix(from.angles, to.angles, part));
    object().setLocalScale(glm::mix(from.scale, to.scale, part));
}
