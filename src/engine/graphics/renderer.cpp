#include "engine/graphics/renderer.h"

#include "engine/graphics/recording_renderer.h"

namespace {

Renderer *inUse = nullptr;

} // namespace

Renderer &Renderer::current() {
    static RecordingRenderer recording;
    return inUse ? *inUse : recording;
}

Renderer *Renderer::setCurrent(Renderer *renderer) {
    return std::exchange(inUse, renderer);
}

void FlatList::clear() {
    vertices_.clear();
    batches_.clear();
}

std::uint32_t FlatList::slotOf(Texture *texture) {
    if (!batches_.empty()) {
        FlatBatch &batch = batches_.back();
        for (int slot = 0; slot < batch.textureCount; ++slot)
            if (batch.textures[slot] == texture)
                return static_cast<std::uint32_t>(slot);
        if (batch.textureCount < FlatBatch::kTextures) {
            batch.textures[batch.textureCount] = texture;
            return static_cast<std::uint32_t>(batch.textureCount++);
        }
    }
    FlatBatch batch;
    batch.textures[0] = texture;
    batch.textureCount = 1;
    batch.firstIndex = static_cast<std::uint32_t>(vertices_.size() / 4 * 6);
    batches_.push_back(batch);
    return 0;
}

void FlatList::add(std::span<const FlatQuad> quads) {
    std::uint32_t slot = 0;
    const Texture *texture = nullptr;
    bool isFirst = true;
    for (const FlatQuad &quad : quads) {
        if (isFirst || quad.texture != texture)
            slot = slotOf(quad.texture);
        texture = quad.texture;
        isFirst = false;
        for (FlatVertex corner : quad.corners) {
            corner.slot = slot;
            vertices_.push_back(corner);
        }
        batches_.back().indexCount += 6;
    }
    while (indices_.size() < vertices_.size() / 4 * 6)
        for (const std::uint32_t first = static_cast<std::uint32_t>(indices_.size() / 6 * 4); const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
            indices_.push_back(first + corner);
}
