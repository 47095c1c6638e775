// Animation: plays named clips that move, rotate and scale its object. A clip consists of keyframes, and the values between
// them are interpolated linearly. In a scene file, `|` separates clips and `;` separates keyframes. A keyframe consists of a
// time, a position and optionally angles and a scale. Copies of a template have their own clips:
//
//     <object class="Animation" clips="rise: 0 0 0 0; 1.5 0 10 0 | turn loop speed=2: 0 0 0 0 0 0 0; 1 0 0 0 0 360 0"/>
#pragma once

#include "engine/scene/scene_class.h"

#include <string>
#include <vector>

struct AnimationClip {
    struct Keyframe {
        float time = 0;
        Vec3 position{0}, angles{0}, scale{1};
    };
    std::string name;
    std::vector<Keyframe> keyframes; // in order of time; the last one's time is the length of the clip
    bool loop = false;
    float speed = 1; // a negative speed plays the clip backwards
    float length() const { return keyframes.empty() ? 0 : keyframes.back().time; }
};

template <>
struct FieldParser<std::vector<AnimationClip>> {
    static bool parse(std::string_view text, std::vector<AnimationClip> &clips);
};

class Animation : public Component {
public:
    std::vector<AnimationClip> clips;
    // Returns the clip with this name, or the first one if the name is empty. Returns nullptr if there is none.
    AnimationClip *findClip(std::string_view name = {});

    // Returns false if there is no such clip.
    bool play(std::string_view name = {});
    void stop() { current_ = kNone; }
    bool isPlaying() const { return current_ < clips.size(); }
    // The position in the current clip, from 0 to 1.
    float normalizedTime() const;

    void onFrame() override;

private:
    void apply(const AnimationClip &clip);
    static constexpr std::size_t kNone = static_cast<std::size_t>(-1);
    std::size_t current_ = kNone;
    float time_ = 0;
};
