#include "engine/graphics/recording_renderer.h"

namespace {

class EmptyTexture : public Texture {
public:
    EmptyTexture(int width, int height) : Texture(width, height) {}
    void update(int, int, int, int, const std::uint8_t *) override {}
};

} // namespace

TextureRef RecordingRenderer::createTexture(Picture picture, TextureOptions) {
    return std::make_shared<EmptyTexture>(picture.width, picture.height);
}

TextureRef RecordingRenderer::createTarget(int width, int height) {
    return std::make_shared<EmptyTexture>(width, height);
}

std::shared_ptr<MeshHandle> RecordingRenderer::createMesh(const MeshData &) {
    return std::make_shared<MeshHandle>();
}

void RecordingRenderer::beginFrame(int width, int height, Color) {
    width_ = width;
    height_ = height;
    currentFrame_ = {};
}

void RecordingRenderer::drawMeshes(const View &, std::span<const MeshBatch> batches) {
    for (const MeshBatch &batch : batches) {
        ++currentFrame_.drawCalls;
        currentFrame_.instances += static_cast<int>(batch.instances.size());
    }
}

void RecordingRenderer::drawQuads(const QuadList &list, Texture *) {
    currentFrame_.drawCalls += static_cast<int>(list.batches().size());
    currentFrame_.quads += static_cast<int>(list.vertices().size() / 4);
}

Picture RecordingRenderer::capture(Texture *target) {
    return target ? Picture(target->width(), target->height()) : Picture(width_, height_);
}
