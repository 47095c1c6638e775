// Animation: plays named clips on its object: places, angles and scales at given times, with straight ways between.
#pragma once

#include "engine/scene/scene_class.h"

#include <deque>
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
    float length() const { return keys.empty() ? 0 : keys.back().time; }
};

class Animation : public Component {
public:
    void add(AnimationClip clip) { clips_.push_back(std::move(clip)); }
    const AnimationClip *clip(std::string_view name) const;
    bool play(std::string_view name = {}); // the first one without a name
    void stop() { current_ = nullptr; }
    bool isPlaying() const { return current_ != nullptr; }
    float speed = 1; // below 0 it plays from its end to its start
    float normalizedTime() const;
    void setNormalizedTime(float time);

    void onFrame() override;

private:
    void apply();
    std::deque<AnimationClip> clips_; // one that plays stays where it is when others are added
    const AnimationClip *current_ = nullptr;
    float time_ = 0;
};
