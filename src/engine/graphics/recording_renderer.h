// The renderer without a driver: it takes everything that the real one takes and counts it.
#pragma once

#include "engine/graphics/renderer.h"

class RecordingRenderer : public Renderer {
public:
    struct Counts {
        int drawCalls = 0, quads = 0, instances = 0;
    };
    // Of the last whole frame.
    const Counts &lastFrame() const { return last_; }

    TextureRef createTexture(Picture picture, TextureOptions options = {}) override;
    TextureRef createTarget(int width, int height) override;
    std::shared_ptr<MeshHandle> createMesh(const MeshData &data) override;
    void beginFrame(int width, int height, Color background) override;
    void drawSolid(const View &view, std::span<const SolidBatch> batches) override;
    void drawFlat(const FlatList &list, Texture *target = nullptr) override;
    bool endFrame() override {
        last_ = counts_;
        return true;
    }
    Picture capture(Texture *target = nullptr) override;

private:
    Counts counts_, last_;
};
