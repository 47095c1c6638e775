#include "engine/stage/stage_system.h"

#include "engine/scene/scene_files.h"

#include <algorithm>
#include <limits>

SCENE_CLASS(MeshRenderer)
SCENE_FIELDS(SolidCollider, size, centre)
SCENE_FIELDS(StageLight, intensity, shadows, shadowRadius, shadowStrength, shadowCentre, footStrength)
SCENE_ELEMENT("light", "StageLight")

namespace {

// Returns the distance at which a ray enters a box around the origin, or -1 if it misses the box. The ray is in the box while
// it is between both sides on every axis.
float distanceToBox(const Ray &ray, Vec3 halfSize) {
    float entry = 0, exit = std::numeric_limits<float>::max();
    for (int axis = 0; axis < 3; ++axis) {
        const float toOneSide = (-halfSize[axis] - ray.origin[axis]) / ray.direction[axis];
        const float toOtherSide = (halfSize[axis] - ray.origin[axis]) / ray.direction[axis];
        const auto [near, far] = std::minmax(toOneSide, toOtherSide);
        entry = std::max(entry, near);
        exit = std::min(exit, far);
    }
    return entry <= exit ? entry : -1;
}

} // namespace

void MeshRenderer::setMesh(MeshRef mesh) {
    if (mesh == mesh_)
        return;
    mesh_ = std::move(mesh);
    markListChanged();
}

void MeshRenderer::setMaterial(int part, MaterialRef material) {
    if (material == materials_[part])
        return;
    materials_[part] = std::move(material);
    markListChanged();
}

// Puts the parts of all 3D objects into groups that can be drawn in one call, because they have the same mesh and material.
void StageSystem::updateGroups() {
    // Empties the groups and fills them again, so that they keep their memory. Only those that stay empty are deleted at the
    // end.
    for (Group &group : groups_)
        group.members.clear();
    for (MeshRenderer *renderer : MeshRenderer::allEnabled()) {
        const int parts = renderer->mesh_ ? std::min(renderer->mesh_->partCount(), MeshRenderer::kMaxParts) : 0;
        for (int part = 0; part < parts; ++part) {
            const Material *material = renderer->material(part).get();
            if (!material)
                continue;
            const int layer = renderer->object().layer();
            auto group = std::find_if(groups_.begin(), groups_.end(), [&](const Group &g) {
                return g.layer == layer && g.mesh == renderer->mesh_.get() && g.part == part && g.material == material;
            });
            if (group == groups_.end())
                group = groups_.insert(groups_.end(), Group{layer, renderer->mesh_.get(), part, material, {}, {}});
            group->members.push_back(renderer);
        }
    }
    std::erase_if(groups_, [](const Group &group) { return group.members.empty(); });
    groupedVersion_ = MeshRenderer::listVersion();
}

bool StageSystem::hasLayerChanged() const {
    return std::ranges::any_of(groups_, [](const Group &group) {
        return std::ranges::any_of(group.members, [&](const MeshRenderer *renderer) { return renderer->object().layer() != group.layer; });
    });
}

// Updates what differs between the objects of a group, which are drawn in one call: position, colour and part of the texture.
void StageSystem::updateInstances() {
    for (Group &group : groups_) {
        group.instances.resize(group.members.size());
        for (std::size_t i = 0; i < group.members.size(); ++i) {
            const MeshRenderer &renderer = *group.members[i];
            group.instances[i] = {renderer.object().worldMatrix(), renderer.colors[group.part], renderer.uvs[group.part]};
        }
    }
}

Light StageSystem::currentLight() const {
    if (StageLight::allEnabled().empty())
        return {};
    const StageLight &light = *StageLight::allEnabled().front();
    const Color intensity{light.intensity, light.intensity, light.intensity, 1};
    return {light.object().rotation() * Vec3(0, 0, 1), light.color * intensity, light.ambient, light.shadows && shadows,
            light.shadowCentre, light.shadowRadius, light.shadowStrength, light.footStrength};
}

// Draws the 3D objects for each camera, and cameras with a higher depth over the others.
void StageSystem::draw() {
    cameras_ = Camera::allEnabled();
    if (cameras_.empty())
        return;
    // If the list version has changed, some members of the groups may have been destroyed, so hasLayerChanged must not be
    // called.
    if (groupedVersion_ != MeshRenderer::listVersion() || hasLayerChanged())
        updateGroups();
    updateInstances();
    const Light light = currentLight();
    const auto isDrawnEarlier = [](const Camera *a, const Camera *b) { return a->depth < b->depth; };
    if (!std::is_sorted(cameras_.begin(), cameras_.end(), isDrawnEarlier)) // std::stable_sort would allocate memory every frame
        std::stable_sort(cameras_.begin(), cameras_.end(), isDrawnEarlier);
    for (const Camera *camera : cameras_) {
        batches_.clear();
        for (const Group &group : groups_)
            if (camera->layers.has(group.layer))
                batches_.push_back({group.mesh, group.part, group.material, group.instances});
        if (batches_.empty() && !camera->clearsColor)
            continue;
        View view;
        view.view = camera->viewMatrix();
        view.projection = camera->projectionMatrix();
        view.eye = camera->object().position();
        view.viewport = camera->viewport;
        view.clearColor = camera->clearsColor;
        view.clearDepth = camera->clearsDepth;
        view.background = camera->background;
        view.light = light;
        view.target = camera->target.get();
        Renderer::current().drawMeshes(view, batches_);
    }
}

// Returns the nearest object that a ray hits, for example where the player has tapped. Layers are a set of bits. The ray is
// converted to each object's own coordinates, in which the sides of its collider are parallel to the axes.
RayHit StageSystem::hit(const Ray &ray, std::uint32_t layers) {
    RayHit nearest;
    for (const SolidCollider *collider : SolidCollider::allEnabled()) {
        SceneObject &object = collider->object();
        const bool isFlat = glm::determinant(object.worldMatrix()) == 0; // then the matrix has no inverse
        if (!(layers & (1u << object.layer())) || isFlat)
            continue;
        const Mat4 toLocal = glm::inverse(object.worldMatrix());
        const Ray localRay{Vec3(toLocal * Vec4(ray.origin, 1)) - collider->centre, Vec3(toLocal * Vec4(ray.direction, 0))};
        const float distance = distanceToBox(localRay, collider->size / 2.0f);
        if (distance >= 0 && (!nearest || distance < nearest.distance))
            nearest = {&object, distance};
    }
    return nearest;
}
