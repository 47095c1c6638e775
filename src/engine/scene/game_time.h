// GameTime: the clocks of a world. Game time is scaled: it runs slower or stops when the time scale is below 1 or 0.
#pragma once

#include <cstdint>

struct GameTime {
    // After a long frame, a tween continues close to where the player last saw it, instead of jumping ahead.
    static constexpr double kMaxTweenSeconds = 0.1;

    double frameSeconds = 0;      // game time since the previous frame
    double realFrameSeconds = 0;  // real time since the previous frame
    double tweenSeconds = 0;      // how far tweens move in this frame: like realFrameSeconds, but at most kMaxTweenSeconds
    double decorationSeconds = 0; // how far endless decorative animations move in this frame; 0 while they are paused
    double now = 0;               // game time since the start
    double realNow = 0;           // real time since the start
    double tweenNow = 0;          // the sum of tweenSeconds since the start
    // Real time since the start, but a frame counts for at most 0.14 seconds. Use it to measure how long the player has seen
    // something: whatever appears during a long frame only becomes visible at the end of it.
    double cappedRealNow = 0;
    double scale = 1;
    double fixedStep = 0.02; // seconds of game time
    std::uint64_t frame = 0;
};
