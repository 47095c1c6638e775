// The renderer on OpenGL ES 3.0. It needs a current context for as long as it and its textures and meshes live.
#pragma once

#include "engine/graphics/gles_screen.h"
#include "engine/graphics/renderer.h"

#include <optional>

class GlesRenderer : public Renderer {
public:
    // With several samples a pixel the edges of solid things are smooth. A renderer in software does without, unless it is
    // told otherwise.
    explicit GlesRenderer(int samples = 0, bool samplesForced = false);

    TextureRef createTexture(Picture picture, TextureOptions options = {}) override;
    TextureRef createTarget(int width, int height) override;
    std::shared_ptr<MeshHandle> createMesh(const MeshData &data) override;
    void beginFrame(int width, int height, Color background) override;
    void drawSolid(const View &view, std::span<const SolidBatch> batches) override;
    void drawFlat(const FlatList &list, Texture *target = nullptr) override;
    bool endFrame() override;
    bool isSoftware() const override { return isSoftware_; }
    void drawAnew() override;
    void makeAnew() override;
    Picture capture(Texture *target = nullptr) override;

private:
    struct Own { // what nobody else holds
        explicit Own(int samples) : solid(samples) {}
        GlesFlatPainter flat;
        GlesSceneFrame solid;
        GlesScreen screen;
    };
    void begin();
    void fill(const GlTexture &target, const FlatList &list);

    const bool isSoftware_;
    const int samples_;
    std::optional<Own> own_;
    std::vector<std::weak_ptr<GlTexture>> textures_;
    std::vector<std::weak_ptr<GlMesh>> meshes_;
    SolidScene scene_, targetScene_; // of this frame, and of one target
    Color background_;
    bool drawn_ = false, changed_ = false; // the screen, in this frame
};
