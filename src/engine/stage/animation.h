// Animation: plays named clips on its object: places, angles and scales at given times, with straight ways between. In a
// scene file `|` stands between clips and `;` between their keys, each a time, a place and, if they change, angles and
// scale; copies of a template have clips of their own:
//
//     <object class="Animation" clips="rise: 0 0 0 0; 1.5 0 10 0 | turn loop speed=2: 0 0 0 0 0 0 0; 1 0 0 0 0 360 0"/>
#pragma once

#include "engine/scene/scene_class.h"

#include <string>
#include <vector>

struct AnimationClip {
    struct Key {
        float time = 0;
        Vec3 position{0}, angles{0}, scale{1};
    };
    std::string name;
    std::vector<Key> keys; // by time; the last one's time is the clip's length
    bool loop = false;
    float speed = 1; // below 0 it plays from its end to its start
    float length() const { return keys.empty() ? 0 : keys.back().time; }
};

template <>
struct FieldParser<std::vector<AnimationClip>> {
    static bool parse(std::string_view text, std::vector<AnimationClip> &clips);
};

class Animation : public Component {
public:
    std::vector<AnimationClip> clips;
    AnimationClip *clip(std::string_view name = {}); // the first one without a name

    bool play(std::string_view name = {});
    void stop() { current_ = kNone; }
    bool isPlaying() const { return current_ < clips.size(); }
    // Of the clip that plays.
    float normalizedTime() const;

    void onFrame() override;

private:
    void apply(const AnimationClip &clip);
    static constexpr std::size_t kNone = static_cast<std::size_t>(-1);
    std::size_t current_ = kNone;
    float time_ = 0;
};
