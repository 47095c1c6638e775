// MeshScene: everything that the cameras show in one frame. The renderer compares it with the next frame's, because most of
// the time only a tile or two move, and drawing the whole table is the slowest part of a frame.
#pragma once

#include "engine/graphics/renderer.h"

#include <cstddef>
#include <vector>

class MeshScene {
public:
    // Like MeshBatch, but it shares ownership of what it refers to, so that it stays valid after the frame.
    struct Batch {
        std::shared_ptr<MeshHandle> mesh;
        Vec3 low, high; // the mesh's bounding box
        int part;
        Material material;
        std::uint32_t textureVersion;
        std::size_t firstInstance, instanceCount;
        bool castsShadow() const { return material.castsShadow && !material.transparent; }
        bool operator==(const Batch &) const = default;
    };
    // One call of Renderer::drawMeshes.
    struct Pass {
        View view;
        std::size_t firstBatch, batchCount;
        bool operator==(const Pass &) const = default;
    };

    void clear();
    void add(const View &view, std::span<const MeshBatch> batches);
    bool empty() const { return passes_.empty(); }
    bool operator==(const MeshScene &other) const;

    const std::vector<Pass> &passes() const { return passes_; }
    std::span<const Batch> batches(const Pass &pass) const { return {batches_.data() + pass.firstBatch, pass.batchCount}; }
    std::span<const Instance> instances(const Batch &batch) const { return {instances_.data() + batch.firstInstance, batch.instanceCount}; }

private:
    std::vector<Pass> passes_;
    std::vector<Batch> batches_;
    std::vector<Instance> instances_;
};
