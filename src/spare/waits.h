// Lets a task wait for an animation, a sound or particles: `co_await WaitForEndOfParticle(*confetti)`. The wait also ends if the
// object is destroyed.
#pragma once

#include "engine/platform/audio.h"
#include "engine/stage/animation.h"
#include "engine/widgets/particles.h"

inline Wait WaitForEndOfAnim(Animation &animation) {
    return until([reference = Ref<Animation>(&animation)] { return !reference || !reference->isPlaying(); });
}
// Waits until the source is disabled, not until its sound ends.
inline Wait WaitForEndOfAudio(AudioSource &source) {
    return until([reference = Ref<AudioSource>(&source)] { return !reference || !reference->enabled(); });
}
inline Wait WaitForEndOfParticle(Particles &particles) {
    return until([reference = Ref<Particles>(&particles)] { return !reference || !reference->isPlaying(); });
}
