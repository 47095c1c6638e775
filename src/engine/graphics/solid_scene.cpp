#include "engine/graphics/solid_scene.h"

#include <cstring>

void SolidScene::clear() {
    views_.clear();
    batches_.clear();
    instances_.clear();
}

void SolidScene::add(const View &view, std::span<const SolidBatch> batches) {
    views_.push_back({view, batches_.size(), batches.size()});
    for (const SolidBatch &batch : batches) {
        const Material &material = *batch.material;
        batches_.push_back({batch.mesh->handle(), batch.mesh->low(), batch.mesh->high(), batch.part, material,
                            material.texture ? material.texture->version() : 0, instances_.size(), batch.instances.size()});
        instances_.insert(instances_.end(), batch.instances.begin(), batch.instances.end());
    }
}

bool SolidScene::operator==(const SolidScene &other) const {
    static_assert(sizeof(Instance) == 24 * sizeof(float)); // nothing between its parts
    return views_ == other.views_ && batches_ == other.batches_ && instances_.size() == other.instances_.size() &&
           (instances_.empty() || std::memcmp(instances_.data(), other.instances_.data(), instances_.size() * sizeof(Instance)) == 0);
}
