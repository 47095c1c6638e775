#include "engine/graphics/recording_renderer.h"

namespace {

class SizedTexture : public Texture {
public:
    SizedTexture(int width, int height) : Texture(width, height) {}
    void update(int, int, int, int, const std::uint8_t *) override {}
};

} // namespace

TextureRef RecordingRenderer::createTexture(Picture picture, TextureOptions) {
    return std::make_shared<SizedTexture>(picture.width, picture.height);
}

TextureRef RecordingRenderer::createTarget(int width, int height) {
    return std::make_shared<SizedTexture>(width, height);
}

std::shared_ptr<MeshHandle> RecordingRenderer::createMesh(const MeshData &) {
    return std::make_shared<MeshHandle>();
}

void RecordingRenderer::beginFrame(int width, int height, Color) {
    width_ = width;
    height_ = height;
    counts_ = {};
}

void RecordingRenderer::drawSolid(const View &, std::span<const SolidBatch> batches) {
    for (const SolidBatch &batch : batches) {
        ++counts_.drawCalls;
        counts_.instances += static_cast<int>(batch.instances.size());
    }
}

void RecordingRenderer::drawFlat(const FlatList &list, Texture *) {
    counts_.drawCalls += static_cast<int>(list.batches().size());
    counts_.quads += static_cast<int>(list.vertices().size() / 4);
}

Picture RecordingRenderer::capture(Texture *target) {
    return target ? Picture(target->width(), target->height()) : Picture(width_, height_);
}
