// Particles: sparkles, glow and confetti, drawn as small sprites that fly, turn and fade. Those of the objects just
// below play and stop with them: an effect can have several kinds. Those that never end are ornaments, and rest while nobody
// touches the game.
#pragma once

#include "engine/widgets/sprite.h"

class Particles : public Widget {
public:
    std::string sprite = "spark", atlas = "ui";
    float rate = 30;       // new ones each second
    int burst = 0;         // and so many at once when it starts
    float life = 1;        // seconds
    float speed = 200, spread = 180; // units each second; degrees to both sides of straight up
    float gravity = 0;     // units each second, squared; positive falls
    float startSize = 24, endSize = 4, spin = 0;
    Color endColor{1, 1, 1, 0};
    bool colorful = false; // every one in a colour of its own
    bool flutter = false;  // turns over and over, like paper
    bool loop = true;
    float duration = 1; // of the emission, when it does not loop
    bool playOnStart = true;

    void play(); // anew; after a pause from where it stood
    void stop(); // those on their way fly on
    void pause() { paused_ = true; }
    void clear();
    bool isPlaying() const { return playing_ || !flying_.empty(); }
    // Off: none are added while it plays.
    void setEmission(bool on) { emission_ = on; }

    void onStart() override;
    void onFrame() override;

protected:
    void build(std::vector<WidgetQuad> &quads) override;

private:
    struct Particle {
        Vec2 place, velocity;
        float age, angle, spin;
        Color color;
    };
    void withParts(void (Particles::*call)());
    void emit();
    std::vector<Particle> flying_;
    std::shared_ptr<Atlas> pictures_;
    float due_ = 0, emitted_ = 0;
    bool playing_ = false, emission_ = true, paused_ = false;
};
