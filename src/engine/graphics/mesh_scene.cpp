#include "engine/graphics/mesh_scene.h"

#include <cstring>

void MeshScene::clear() {
    passes_.clear();
    batches_.clear();
    instances_.clear();
}

// Adds what one camera shows. Everything is copied, because the scene is compared with that of the next frame.
void MeshScene::add(const View &view, std::span<const MeshBatch> batches) {
    passes_.push_back({view, batches_.size(), batches.size()});
    for (const MeshBatch &batch : batches) {
        const Material &material = *batch.material;
        batches_.push_back({batch.mesh->handle(), batch.mesh->low(), batch.mesh->high(), batch.part, material,
                            material.texture ? material.texture->version() : 0, instances_.size(), batch.instances.size()});
        instances_.insert(instances_.end(), batch.instances.begin(), batch.instances.end());
    }
}

bool MeshScene::operator==(const MeshScene &other) const {
    static_assert(sizeof(Instance) == 24 * sizeof(float)); // no padding, so that memcmp can compare instances
    return passes_ == other.passes_ && batches_ == other.batches_ && instances_.size() == other.instances_.size() &&
           (instances_.empty() || std::memcmp(instances_.data(), other.instances_.data(), instances_.size() * sizeof(Instance)) == 0);
}
