#include "engine/widgets/particles.h"

#include "engine/platform/resources.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"

#include <algorithm>
#include <cmath>
#include <utility>

SCENE_FIELDS(Particles, sprite, atlas, rate, burst, life, speed, spread, gravity, startSize, endSize, spin, endColor, colorful, flutter, loop,
             duration, playOnStart)
SCENE_ELEMENT("particles", "Particles")

namespace {

constexpr Color kConfetti[] = {{0.93f, 0.30f, 0.27f, 1}, {0.98f, 0.79f, 0.32f, 1}, {0.36f, 0.75f, 0.45f, 1}, {0.35f, 0.60f, 0.90f, 1},
                               {0.90f, 0.50f, 0.75f, 1}, {0.97f, 0.95f, 0.88f, 1}};

} // namespace

void Particles::onStart() {
    if (playOnStart && !playing_)
        play();
}

void Particles::play() {
    if (!std::exchange(paused_, false) || !playing_) {
        playing_ = true;
        emitted_ = due_ = 0;
        for (int i = 0; emission_ && i < burst; ++i)
            emit();
    }
    withParts(&Particles::play);
}

void Particles::stop() {
    playing_ = false;
    withParts(&Particles::stop);
}

void Particles::withParts(void (Particles::*call)()) {
    for (std::size_t i = 0; i < object().childCount(); ++i)
        if (auto *part = object().child(i)->component<Particles>())
            (part->*call)();
}

void Particles::clear() {
    flying_.clear();
    changed();
}

void Particles::emit() {
    Random &random = World::current().random();
    const auto between = [&](float low, float high) { return low + (high - low) * static_cast<float>(random.unit()); };
    const float angle = glm::radians(90 + between(-spread, spread));
    const float pace = speed * between(0.5f, 1);
    Particle particle{{between(low().x, high().x), between(low().y, high().y)}, Vec2(std::cos(angle), std::sin(angle)) * pace, 0,
                      between(0, 360), spin * between(-1, 1), color().withAlpha(1)};
    if (colorful)
        particle.color = kConfetti[random.range(0, std::size(kConfetti))];
    flying_.push_back(particle);
}

void Particles::onFrame() {
    if (paused_ || !isPlaying())
        return;
    const GameTime &time = World::current().time();
    const float passed = std::min(static_cast<float>(loop ? time.ornamentSeconds : time.frameSeconds), 0.1f);
    if (passed <= 0)
        return;
    emitted_ += passed;
    if (!loop && emitted_ > duration)
        playing_ = false;
    if (playing_ && emission_)
        for (due_ += rate * passed; due_ >= 1; --due_)
            emit();
    for (Particle &particle : flying_) {
        particle.age += passed;
        particle.velocity.y -= gravity * passed;
        particle.place += particle.velocity * passed;
        particle.angle += particle.spin * passed;
    }
    std::erase_if(flying_, [this](const Particle &particle) { return particle.age >= life; });
    changed();
}

void Particles::build(std::vector<WidgetQuad> &quads) {
    if (!pictures_)
        pictures_ = Resources::current().atlas(atlas);
    const AtlasSprite *picture = pictures_ ? pictures_->find(sprite) : nullptr;
    for (const Particle &particle : flying_) {
        const float t = particle.age / life, half = glm::mix(startSize, endSize, t) / 2;
        const float turn = glm::radians(particle.angle);
        const float side = flutter ? std::cos(particle.age * 7 + turn) : 1; // as seen from the front
        const Vec2 right = Vec2(std::cos(turn), std::sin(turn)) * half, up = Vec2(-right.y, right.x) * side;
        const Color tint = mix(particle.color, endColor * particle.color, t);
        WidgetQuad quad = WidgetQuad::rectangle(picture ? pictures_->texture() : nullptr, {}, {}, picture ? picture->uv : Vec4(0, 0, 1, 1), tint);
        quad.corners = {particle.place - right + up, particle.place + right + up, particle.place + right - up, particle.place - right - up};
        quads.push_back(quad);
    }
}
