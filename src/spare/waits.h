// Waits for a task: `co_await WaitForEndOfParticle(*confetti)`. What is gone is waited for no longer.
#pragma once

#include "engine/platform/audio.h"
#include "engine/stage/animation.h"
#include "engine/widgets/particles.h"

inline Wait WaitForEndOfAnim(Animation &animation) {
    return until([played = Ref<Animation>(&animation)] { return !played || !played->isPlaying(); });
}
// Until the source is switched off, not until its sound has ended.
inline Wait WaitForEndOfAudio(AudioSource &source) {
    return until([heard = Ref<AudioSource>(&source)] { return !heard || !heard->enabled(); });
}
inline Wait WaitForEndOfParticle(Particles &particles) {
    return until([seen = Ref<Particles>(&particles)] { return !seen || !seen->isPlaying(); });
}
