// The instances that one view shows, without those outside it, in a buffer of the driver.
#pragma once

#include "engine/graphics/gles_objects.h"
#include "engine/graphics/solid_scene.h"

#include <array>
#include <vector>

// The space that a camera or a light sees.
class Frustum {
public:
    explicit Frustum(const Mat4 &viewProjection);
    bool sees(Vec3 centre, float radius) const;

private:
    std::array<Vec4, 6> planes_; // their normals point inwards
};

class GlesInstances {
public:
    // What is seen of a batch.
    struct Run {
        const SolidScene::Batch *batch;
        std::size_t first, count;
        const GlMesh &mesh() const { return static_cast<const GlMesh &>(*batch->mesh); }
        const MeshData::Part &part() const { return mesh().parts[static_cast<std::size_t>(batch->part)]; }
        const MeshData::Part &shadow() const { return mesh().shadows[static_cast<std::size_t>(batch->part)]; }
        bool castsShadow() const { return batch->material.castsShadow && !batch->material.transparent && shadow().indexCount > 0; }
    };

    void clear() { seen_.clear(); }
    void add(const SolidScene &scene, const SolidScene::Shown &shown, const Mat4 &viewProjection, std::vector<Run> &runs);
    void upload();
    // Gives the bound array the instances of a run: matrix, colour and part of the texture at 3 to 8.
    void bind(const Run &run) const;
    void draw(const Run &run, const MeshData::Part &part) const;

private:
    GlStream buffer_{GL_ARRAY_BUFFER};
    std::vector<Instance> seen_;
};
