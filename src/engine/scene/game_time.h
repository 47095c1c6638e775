// The time of a world as its components see it.
#pragma once

#include <cstdint>

struct GameTime {
    double frameSeconds = 0;     // game time since the last frame: 0 at time scale 0
    double realFrameSeconds = 0; // the same without the time scale
    double decorationSeconds = 0;  // for what moves only to please, without end; 0 while it rests
    double now = 0;              // game time since the start
    double realNow = 0;          // running time since the start
    double cappedRealNow = 0;       // the same as the player has watched it: the picture of a long frame stands only at its end
    double scale = 1;
    double fixedStep = 0.02;
    std::uint64_t frame = 0;
};
