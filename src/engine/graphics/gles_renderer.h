// GlesRenderer: the renderer for OpenGL ES 3.0. A context must be current for as long as the renderer, its textures or its
// meshes exist.
#pragma once

#include "engine/graphics/gles_screen.h"
#include "engine/graphics/renderer.h"

#include <optional>

class GlesRenderer : public Renderer {
public:
    // `samples` is the number of samples per pixel that smooth the edges of meshes. Without a graphics card that would be too
    // slow, so the number is ignored there unless `forceSamples` is set.
    explicit GlesRenderer(int samples = 0, bool forceSamples = false);

    TextureRef createTexture(Picture picture, TextureOptions options = {}) override;
    TextureRef createTarget(int width, int height) override;
    std::shared_ptr<MeshHandle> createMesh(const MeshData &data) override;
    void beginFrame(int width, int height, Color background) override;
    void drawMeshes(const View &view, std::span<const MeshBatch> batches) override;
    void drawQuads(const QuadList &list, Texture *target = nullptr) override;
    bool endFrame() override;
    bool isSoftware() const override { return isSoftware_; }
    void redrawAll() override;
    void recreateResources() override;
    Picture capture(Texture *target = nullptr) override;

private:
    // The OpenGL objects that only the renderer uses. They are replaced when the context is lost.
    struct Painters {
        explicit Painters(int samples) : scene(samples) {}
        GlesQuadPainter quads;
        GlesScenePainter scene;
        GlesScreen screen;
    };
    void initialiseContext();
    void drawIntoTarget(const GlTexture &target, const QuadList &list);

    const bool isSoftware_;
    const int samples_;
    std::optional<Painters> painters_;
    // All textures and meshes that this renderer has created and that may still be in use.
    std::vector<std::weak_ptr<GlTexture>> textures_;
    std::vector<std::weak_ptr<GlMesh>> meshes_;
    MeshScene screenScene_; // what the cameras show on the screen in this frame
    MeshScene targetScene_; // used only within drawMeshes, and a member to reuse its memory
    Color background_;
    bool isScreenDrawn_ = false, hasScreenChanged_ = false; // in this frame
};
