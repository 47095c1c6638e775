// QuadRecorder: remembers what the widgets have drawn in the last frame. It replaces the renderer as long as it exists.
//
//     QuadRecorder recorder;
//     driver.runFrames(1);
//     EXPECT_EQ(recorder.picture(), pictureBefore) << "the window should look as before";
#pragma once

#include "engine/graphics/recording_renderer.h"

class QuadRecorder : public RecordingRenderer {
public:
    // The rectangle around a drawn quad, in canvas units of a screen with 1920 x 1080 pixels.
    struct Quad {
        Vec2 low, high;
        std::uint32_t color;
        Vec2 uvLow{1}, uvHigh{0}; // the part of the texture, from its top left
    };
    std::vector<Quad> quads; // from back to front

    // Returns a line for each quad, with all that decides how it looks. Two frames with equal texts look the same.
    std::string picture() const { return picture_; }

    void drawQuads(const QuadList &list, Texture *target) override {
        if (target)
            return;
        constexpr float kSteps = 4, kTextureSteps = 10'000; // positions that are closer together than one step count as equal
        constexpr float kOffset = 0.1f;                      // most positions are whole steps, which must not lie where rounding changes
        const auto add = [this](Vec2 value, float steps) {
            for (const float number : {value.x, value.y})
                picture_ += std::to_string(std::lround(number * steps + kOffset)) + ' ';
        };
        quads.clear();
        picture_.clear();
        for (std::size_t i = 0; i < list.vertices().size(); i += 4) {
            Quad quad{Vec2(1e9f), Vec2(-1e9f), list.vertices()[i].color};
            for (const QuadVertex &corner : list.vertices().subspan(i, 4)) {
                const Vec2 position(corner.position.x - 960, 540 - corner.position.y);
                quad.low = glm::min(quad.low, position);
                quad.high = glm::max(quad.high, position);
                quad.uvLow = glm::min(quad.uvLow, corner.uv);
                quad.uvHigh = glm::max(quad.uvHigh, corner.uv);
                add(position, kSteps);
                add(corner.uv, kTextureSteps);
            }
            quads.push_back(quad);
            const Texture *texture = list.quadTextures()[i / 4]; // identified by its size, because the letters can get a new one at any time
            picture_ += std::to_string(quad.color) + ' ' + (texture ? std::to_string(texture->width()) + "x" + std::to_string(texture->height()) : "plain") + '\n';
        }
    }

private:
    std::string picture_;
    const ScopedReplacement<Renderer> replacement_{*this};
};
