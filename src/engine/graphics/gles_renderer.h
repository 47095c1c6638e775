// The renderer on OpenGL ES 3.0. It needs a current context for as long as it and its textures and meshes live.
//
// What the cameras show is drawn into a picture of its own, which stays while nothing in it changes; so do targets.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/graphics/solid_scene.h"

#include <memory>

class GlTexture;
class GlesFlatPainter;
class GlesSolidPainter;

class GlesRenderer : public Renderer {
public:
    // With several samples a pixel the edges of solid things are smooth. A renderer in software does without, unless it is
    // told otherwise.
    explicit GlesRenderer(int samples = 0, bool samplesForced = false);
    ~GlesRenderer() override;

    TextureRef createTexture(const Picture &picture, TextureOptions options = {}) override;
    TextureRef createTarget(int width, int height) override;
    std::shared_ptr<MeshHandle> createMesh(const MeshData &data) override;
    void beginFrame(int width, int height, Color background) override;
    void drawSolid(const View &view, std::span<const SolidBatch> batches) override;
    void drawFlat(const FlatList &list, Texture *target = nullptr) override;
    void endFrame() override;
    Picture capture(Texture *target = nullptr) override;

private:
    class WorkFrame;
    void drawScene();
    // The screen's picture has a background and stands upright; a target reads like any other texture.
    void drawInto(GlTexture &target, const SolidScene &scene, const Color *background);

    std::unique_ptr<GlesFlatPainter> flat_;
    std::unique_ptr<GlesSolidPainter> solid_;
    std::unique_ptr<WorkFrame> smooth_, plain_;
    SolidScene scene_, drawnScene_, targetScene_;
    std::unique_ptr<GlTexture> still_; // what the cameras showed last
    Color background_, drawnBackground_;
    bool sceneDrawn_ = false; // in this frame
};
