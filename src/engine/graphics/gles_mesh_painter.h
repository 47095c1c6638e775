// GlesMeshPainter: draws the meshes of one camera with OpenGL ES, with their shadows.
#pragma once

#include "engine/graphics/gles_instances.h"
#include "engine/graphics/gles_shadows.h"

#include <array>
#include <memory>
#include <vector>

class GlesMeshPainter {
public:
    GlesMeshPainter();
    ~GlesMeshPainter();
    struct Framebuffer {
        GLuint id;
        int width, height;
        bool upsideDown; // for render targets, see GlesQuadPainter::draw
    };
    // The parts of the framebuffer and of the shadow map that have to be redrawn.
    struct DirtyParts {
        PixelRect screen, shadowMap;
    };
    void draw(const MeshScene &scene, const MeshScene::Pass &pass, const Framebuffer &framebuffer, const GlesShadowMap &map, const DirtyParts &dirty);

private:
    struct Program;
    struct Uniforms;
    void setUniforms(const Light &light, Vec3 eye, const Mat4 &viewProjection, const Mat4 &lightView) const;
    void drawVisible(const View &view, bool transparent);
    const Program &programFor(const Material &material, const View &view);

    std::array<std::unique_ptr<Program>, 16> programs_; // one for each combination of features, compiled when first used
    GlesInstances instances_;
    GlesShadows shadows_;
    GlTexture white_, transparent_; // for materials without a texture
    GLuint uniformBuffer_ = 0;
    std::vector<GlesInstances::BatchRange> shadowCasters_, visible_;
};
