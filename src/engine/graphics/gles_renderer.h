// The renderer on OpenGL ES 3.0. It needs a current context for as long as it and its textures and meshes live.
#pragma once

#include "engine/graphics/renderer.h"

#include <memory>

class GlesRenderer : public Renderer {
public:
    GlesRenderer();
    ~GlesRenderer() override;

    TextureRef createTexture(const Picture &picture, TextureOptions options = {}) override;
    TextureRef createTarget(int width, int height) override;
    std::shared_ptr<MeshHandle> createMesh(const MeshData &data) override;
    void beginFrame(int width, int height, Color background) override;
    void drawSolid(const View &view, std::span<const SolidBatch> batches) override;
    void drawFlat(const FlatList &list, Texture *target = nullptr) override;
    void endFrame() override {}
    Picture capture(Texture *target = nullptr) override;

private:
    struct Programs;
    void bindTarget(Texture *target);
    void drawShadows(const Light &light, std::span<const SolidBatch> batches, Mat4 &shadowMatrix);
    void drawBatches(std::span<const SolidBatch> batches, bool transparent);
    void drawInstances(const SolidBatch &batch);

    std::unique_ptr<Programs> programs_;
    int targetWidth_ = 0, targetHeight_ = 0;
};
