#include "engine/stage/animation.h"

#include "engine/scene/world.h"

#include <algorithm>
#include <charconv>
#include <cmath>

SCENE_FIELDS(Animation, clips)

namespace {

// Returns the text before the next separator, without surrounding spaces. Removes it and the separator from `text`.
std::string_view takePart(std::string_view &text, char separator) {
    const std::size_t end = text.find(separator);
    std::string_view found = text.substr(0, end);
    text.remove_prefix(end == text.npos ? text.size() : end + 1);
    found.remove_prefix(std::min(found.find_first_not_of(' '), found.size()));
    return found.substr(0, found.find_last_not_of(' ') + 1);
}

// Parses what precedes the keyframes of a clip: its name and up to two options, as in "turn loop speed=2". takePart removes the
// next word from the text and returns it.
bool parseHeader(std::string_view text, AnimationClip &clip) {
    clip.name = takePart(text, ' ');
    while (!text.empty()) {
        std::string_view word = takePart(text, ' ');
        if (word == "loop")
            clip.loop = true;
        else if (!word.empty() && (takePart(word, '=') != "speed" || !FieldParser<float>::parse(word, clip.speed)))
            return false;
    }
    return !clip.name.empty();
}

// Parses a time and a position, which angles in degrees and a scale may follow: "1.5 0 10 0 0 90 0".
bool parseKeyframe(std::string_view text, AnimationClip::Keyframe &key) {
    float *const values[] = {&key.time, &key.position.x, &key.position.y, &key.position.z, &key.angles.x,
                             &key.angles.y, &key.angles.z, &key.scale.x, &key.scale.y, &key.scale.z};
    std::size_t count = 0;
    while (!text.empty())
        if (const std::string_view number = takePart(text, ' '); !number.empty())
            if (count == std::size(values) || !FieldParser<float>::parse(number, *values[count++]))
                return false;
    return count == 4 || count == 7 || count == 10; // time and position, with angles, with angles and scale
}

} // namespace

// Parses clips such as "rise: 0 0 0 0; 1.5 0 10 0 | turn loop speed=2: …". The keyframes have to be in the order of their
// times.
bool FieldParser<std::vector<AnimationClip>>::parse(std::string_view text, std::vector<AnimationClip> &clips) {
    clips.clear();
    while (!text.empty()) {
        std::string_view keyframes = takePart(text, '|');
        AnimationClip &clip = clips.emplace_back();
        if (!parseHeader(takePart(keyframes, ':'), clip))
            return false;
        while (!keyframes.empty())
            if (!parseKeyframe(takePart(keyframes, ';'), clip.keyframes.emplace_back()))
                return false;
        if (!std::is_sorted(clip.keyframes.begin(), clip.keyframes.end(), [](const auto &a, const auto &b) { return a.time < b.time; }))
            return false;
    }
    return true;
}

AnimationClip *Animation::findClip(std::string_view name) {
    const auto found = std::find_if(clips.begin(), clips.end(), [&](const AnimationClip &clip) { return name.empty() || clip.name == name; });
    return found == clips.end() ? nullptr : &*found;
}

// Starts a clip, which may have a negative speed and then runs backwards from its end. Returns false if there is none with this
// name.
bool Animation::play(std::string_view name) {
    const AnimationClip *clip = findClip(name);
    current_ = clip ? static_cast<std::size_t>(clip - clips.data()) : kNone;
    if (!clip)
        return false;
    time_ = clip->speed < 0 ? clip->length() : 0;
    apply(*clip);
    return true;
}

float Animation::normalizedTime() const {
    return isPlaying() && clips[current_].length() > 0 ? time_ / clips[current_].length() : 0;
}

// Moves the clip on. One with a negative speed runs backwards and ends at 0.
void Animation::onFrame() {
    if (!isPlaying())
        return;
    const AnimationClip &clip = clips[current_];
    time_ += static_cast<float>(World::current().time().frameSeconds) * clip.speed;
    const float length = clip.length();
    const bool hasEnded = !clip.loop && (clip.speed < 0 ? time_ <= 0 : time_ >= length);
    if (clip.loop && length > 0)
        time_ -= std::floor(time_ / length) * length;
    else
        time_ = std::clamp(time_, 0.0f, length);
    apply(clip);
    if (hasEnded)
        stop();
}

// Places the object between the two keyframes before and after the current time.
void Animation::apply(const AnimationClip &clip) {
    const auto &keyframes = clip.keyframes;
    if (keyframes.empty())
        return;
    const auto next = std::upper_bound(keyframes.begin(), keyframes.end(), time_, [](float time, const auto &key) { return time < key.time; });
    const auto &to = next == keyframes.end() ? keyframes.back() : *next;
    const auto &from = next == keyframes.begin() ? keyframes.front() : *(next - 1);
    const float fraction = to.time > from.time ? (time_ - from.time) / (to.time - from.time) : 1;
    object().setLocalPosition(glm::mix(from.position, to.position, fraction));
    object().setLocalAngles(glm::mix(from.angles, to.angles, fraction));
    object().setLocalScale(glm::mix(from.scale, to.scale, fraction));
}
