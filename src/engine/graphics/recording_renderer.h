// RecordingRenderer: needs no graphics driver. It draws nothing, but counts what it is given.
#pragma once

#include "engine/graphics/renderer.h"

class RecordingRenderer : public Renderer {
public:
    struct Counts {
        int drawCalls = 0, quads = 0, instances = 0;
    };
    const Counts &lastFrame() const { return lastFrame_; }

    TextureRef createTexture(Picture picture, TextureOptions options = {}) override;
    TextureRef createTarget(int width, int height) override;
    std::shared_ptr<MeshHandle> createMesh(const MeshData &data) override;
    void beginFrame(int width, int height, Color background) override;
    void drawMeshes(const View &view, std::span<const MeshBatch> batches) override;
    void drawQuads(const QuadList &list, Texture *target = nullptr) override;
    bool endFrame() override {
        lastFrame_ = currentFrame_;
        return true;
    }
    Picture capture(Texture *target = nullptr) override;

private:
    Counts currentFrame_, lastFrame_;
};
