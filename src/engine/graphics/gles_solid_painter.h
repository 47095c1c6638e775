// Draws solid scenes with OpenGL ES: a few calls for each view, with shadows of what its light sees.
#pragma once

#include "engine/graphics/gles_instances.h"
#include "engine/graphics/gles_shadows.h"

#include <array>
#include <memory>
#include <vector>

class GlesSolidPainter {
public:
    GlesSolidPainter();
    ~GlesSolidPainter();
    // Into a frame of this size. A target's first row is its lowest one: `upsideDown` makes it read like any other texture.
    struct Frame {
        GLuint name;
        int width, height;
        bool upsideDown;
    };
    // Only these parts of the frame and of the view's shadows are drawn anew.
    struct Parts {
        PixelRect picture, shadows;
    };
    void draw(const SolidScene &scene, const SolidScene::Shown &shown, const Frame &frame, const GlesShadowMap &map, const Parts &parts);

private:
    struct Program;
    struct Values;
    void setValues(const Light &light, Vec3 eye, const Mat4 &viewProjection, const Mat4 &lightView) const;
    void drawRuns(const View &view, bool transparent);
    const Program &programFor(const Material &material, const View &view);

    std::array<std::unique_ptr<Program>, 16> programs_;
    GlesInstances instances_;
    GlesShadows shadows_;
    GlTexture white_, nothing_;
    GLuint values_ = 0;
    std::vector<GlesInstances::Run> casting_, seen_;
};
