// StageSystem: draws the 3D objects for each camera, and finds the object that a ray hits. Objects with the same mesh and
// material are drawn in one call.
#pragma once

#include "engine/scene/world.h"
#include "engine/stage/camera.h"
#include "engine/stage/mesh_renderer.h"

#include <vector>

struct RayHit {
    SceneObject *object = nullptr;
    float distance = 0;
    explicit operator bool() const { return object != nullptr; }
};

class StageSystem : public WorldSystem {
public:
    void draw() override;
    // Returns the nearest object with a SolidCollider on one of these layers.
    static RayHit hit(const Ray &ray, std::uint32_t layers = ~0u);

    // Can be turned off for devices on which shadows are too slow.
    bool shadows = true;

private:
    // Parts of meshes that are drawn together.
    struct Group {
        int layer;
        const Mesh *mesh;
        int part;
        const Material *material;
        std::vector<MeshRenderer *> members;
        std::vector<Instance> instances;
    };
    void updateGroups();
    bool hasLayerChanged() const;
    void updateInstances();
    Light currentLight() const;

    std::vector<Group> groups_;
    std::vector<Camera *> cameras_;
    std::vector<MeshBatch> batches_;
    std::uint32_t groupedVersion_ = 0; // the list version of MeshRenderer for which groups_ were made
};
