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
    indices_.clear();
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
    batch.firstIndex = static_cast<std::uint32_t>(indices_.size());
    batches_.push_back(batch);
    return 0;
}

void FlatList::addQuad(Texture *texture, const std::array<Vec2, 4> &corners, const std::array<Vec2, 4> &uvs,
                       const std::array<std::uint32_t, 4> &colors) {
    const std::uint32_t slot = slotOf(texture);
    const auto first = static_cast<std::uint32_t>(vertices_.size());
    for (int i = 0; i < 4; ++i)
        vertices_.push_back({corners[i], uvs[i], colors[i], slot});
    for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
        indices_.push_back(first + corner);
    batches_.back().indexCount += 6;
}
