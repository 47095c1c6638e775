// SolidScene: what the cameras showed in one frame, kept to see whether the next one shows anything else. Most of the
// time a table stands still, and drawing it is the dearest part of a frame.
#pragma once

#include "engine/graphics/renderer.h"

#include <cstddef>
#include <vector>

class SolidScene {
public:
    // A batch with what it refers to kept alive.
    struct Batch {
        std::shared_ptr<MeshHandle> mesh;
        Vec3 low, high; // the mesh's corners
        int part;
        Material material;
        std::uint32_t textureVersion;
        std::size_t firstInstance, instanceCount;
        bool castsShadow() const { return material.castsShadow && !material.transparent; }
        bool operator==(const Batch &) const = default;
    };
    struct Shown {
        View view;
        std::size_t firstBatch, batchCount;
        bool operator==(const Shown &) const = default;
    };

    void clear();
    void add(const View &view, std::span<const SolidBatch> batches);
    bool empty() const { return views_.empty(); }
    bool operator==(const SolidScene &other) const;

    const std::vector<Shown> &views() const { return views_; }
    std::span<const Batch> batches(const Shown &shown) const { return {batches_.data() + shown.firstBatch, shown.batchCount}; }
    std::span<const Instance> instances(const Batch &batch) const { return {instances_.data() + batch.firstInstance, batch.instanceCount}; }

private:
    std::vector<Shown> views_;
    std::vector<Batch> batches_;
    std::vector<Instance> instances_;
};
