// Draws solid scenes with OpenGL ES: a few calls for each view, with shadows of what its light sees.
#pragma once

#include "engine/graphics/gles_objects.h"
#include "engine/graphics/solid_scene.h"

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
    void draw(const SolidScene &scene, const SolidScene::Shown &shown, const Frame &frame);

private:
    // What is seen of a batch, in the buffer of instances.
    struct Run {
        const SolidScene::Batch *batch;
        std::size_t first, count;
    };
    struct Program;
    struct SceneValues;

    template <class Wanted>
    void gather(const SolidScene &scene, const SolidScene::Shown &shown, const Mat4 &viewProjection, std::vector<Run> &runs, Wanted wanted);
    void drawShadows(const Mat4 &viewProjection);
    void drawRuns(const std::vector<Run> &runs, const View &view);
    void drawRun(const Run &run, const MeshData::Part &part);
    const Program &programFor(const Material &material, const View &view);

    std::array<std::unique_ptr<Program>, 16> programs_;
    GlProgram shadowProgram_;
    GLint shadowPlace_;
    GLuint shadowTexture_ = 0, shadowFrame_ = 0, values_ = 0;
    GlTexture white_, nothing_;
    GlStream instances_{GL_ARRAY_BUFFER};
    std::vector<Instance> seen_;
    std::vector<Run> casting_, solid_, transparent_;
};
