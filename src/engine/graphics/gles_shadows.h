// GlesShadows: draws two kinds of shadows. Shadow maps are for the shadows that a light casts. Contact shadows are soft dark
// areas on the ground around each object; they need no shadow map and cost almost nothing.
#pragma once

#include "engine/graphics/gles_instances.h"

// A depth texture: for each pixel, how far the light reaches.
class GlesShadowMap {
public:
    static constexpr int kSize = 1024;

    GlesShadowMap();
    ~GlesShadowMap();
    GlesShadowMap(const GlesShadowMap &) = delete;
    GlesShadowMap &operator=(const GlesShadowMap &) = delete;

    GLuint texture = 0, framebuffer = 0;
};

class GlesShadows {
public:
    GlesShadows();
    ~GlesShadows();
    // Redraws a rectangle of a shadow map. `ranges` are the objects that can cast a shadow there.
    void drawMap(const GlesShadowMap &map, const PixelRect &rect, const GlesInstances &instances, const std::vector<GlesInstances::BatchRange> &ranges,
                 const Mat4 &lightView) const;
    // Draws into the bound framebuffer, over the ground that is already there.
    void drawContactShadows(const GlesInstances &instances, const std::vector<GlesInstances::BatchRange> &ranges, const Mat4 &viewProjection,
                            const Light &light) const;

private:
    GlProgram mapProgram_, contactProgram_;
    GLint mapViewProjection_, contactViewProjection_, contactLow_, contactHigh_, contactGround_;
    GLuint contactVertexArray_ = 0;
};
