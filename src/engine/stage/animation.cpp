#include "engine/stage/animation.h"

#include "engine/scene/world.h"

#include <algorithm>
#include <charconv>
#include <cmath>

SCENE_FIELDS(Animation, clips)

namespace {

// The text up to the next separator; what is left begins behind it.
std::string_view part(std::string_view &text, char separator) {
    const std::size_t end = text.find(separator);
    std::string_view found = text.substr(0, end);
    text.remove_prefix(end == text.npos ? text.size() : end + 1);
    found.remove_prefix(std::min(found.find_first_not_of(' '), found.size()));
    return found.substr(0, found.find_last_not_of(' ') + 1);
}

// "turn loop speed=2"
bool readHead(std::string_view text, AnimationClip &clip) {
    clip.name = part(text, ' ');
    while (!text.empty()) {
        std::string_view word = part(text, ' ');
        if (word == "loop")
            clip.loop = true;
        else if (!word.empty() && (part(word, '=') != "speed" || !FieldParser<float>::parse(word, clip.speed)))
            return false;
    }
    return !clip.name.empty();
}

bool readKey(std::string_view text, AnimationClip::Key &key) {
    float *const places[] = {&key.time,     &key.position.x, &key.position.y, &key.position.z, &key.angles.x,
                             &key.angles.y, &key.angles.z,   &key.scale.x,    &key.scale.y,    &key.scale.z};
    std::size_t count = 0;
    while (!text.empty())
        if (const std::string_view number = part(text, ' '); !number.empty())
            if (count == std::size(places) || !FieldParser<float>::parse(number, *places[count++]))
                return false;
    return count == 4 || count == 7 || count == 10;
}

} // namespace

bool FieldParser<std::vector<AnimationClip>>::parse(std::string_view text, std::vector<AnimationClip> &clips) {
    clips.clear();
    while (!text.empty()) {
        std::string_view keys = part(text, '|');
        AnimationClip &clip = clips.emplace_back();
        if (!readHead(part(keys, ':'), clip))
            return false;
        while (!keys.empty())
            if (!readKey(part(keys, ';'), clip.keys.emplace_back()))
                return false;
        if (!std::is_sorted(clip.keys.begin(), clip.keys.end(), [](const auto &a, const auto &b) { return a.time < b.time; }))
            return false;
    }
    return true;
}

AnimationClip *Animation::clip(std::string_view name) {
    const auto found = std::find_if(clips.begin(), clips.end(), [&](const AnimationClip &clip) { return name.empty() || clip.name == name; });
    return found == clips.end() ? nullptr : &*found;
}

bool Animation::play(std::string_view name) {
    const AnimationClip *wanted = clip(name);
    current_ = wanted ? static_cast<std::size_t>(wanted - clips.data()) : kNone;
    if (!wanted)
        return false;
    time_ = wanted->speed < 0 ? wanted->length() : 0;
    apply(*wanted);
    return true;
}

float Animation::normalizedTime() const {
    return isPlaying() && clips[current_].length() > 0 ? time_ / clips[current_].length() : 0;
}

void Animation::onFrame() {
    if (!isPlaying())
        return;
    const AnimationClip &clip = clips[current_];
    time_ += static_cast<float>(World::current().time().frameSeconds) * clip.speed;
    const float length = clip.length();
    const bool over = !clip.loop && (clip.speed < 0 ? time_ <= 0 : time_ >= length);
    if (clip.loop && length > 0)
        time_ -= std::floor(time_ / length) * length;
    else
        time_ = std::clamp(time_, 0.0f, length);
    apply(clip);
    if (over)
        stop();
}

void Animation::apply(const AnimationClip &clip) {
    const auto &keys = clip.keys;
    if (keys.empty())
        return;
    const auto next = std::upper_bound(keys.begin(), keys.end(), time_, [](float time, const auto &key) { return time < key.time; });
    const auto &to = next == keys.end() ? keys.back() : *next;
    const auto &from = next == keys.begin() ? keys.front() : *(next - 1);
    const float way = to.time > from.time ? (time_ - from.time) / (to.time - from.time) : 1;
    object().setLocalPosition(glm::mix(from.position, to.position, way));
    object().setLocalAngles(glm::mix(from.angles, to.angles, way));
    object().setLocalScale(glm::mix(from.scale, to.scale, way));
}
