// StageSystem: draws the solid objects for each camera in a handful of calls, and finds what a ray hits.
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
    static RayHit hit(const Ray &ray, std::uint32_t layers = ~0u);

    // Shadows cost too much on some renderers: the player's device decides.
    bool shadows = true;

private:
    struct Group {
        int layer;
        const Mesh *mesh;
        int part;
        const Material *material;
        std::vector<std::pair<MeshRenderer *, std::uint32_t>> members; // with the layer seen when grouped
        std::vector<Instance> instances;
    };
    void regroup();
    bool layersMoved() const;
    void fillInstances();
    Light light() const;

    std::vector<Group> groups_;
    std::vector<Camera *> cameras_;
    std::vector<MeshBatch> batches_;
    std::uint32_t version_ = 0;
};
