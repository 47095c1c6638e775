#include "engine/stage/stage_system.h"

#include "engine/scene/scene_files.h"

#include <algorithm>
#include <limits>

SCENE_CLASS(MeshRenderer)
SCENE_FIELDS(SolidCollider, size, centre)
SCENE_FIELDS(StageLight, intensity, shadows, shadowRadius, shadowStrength, shadowCentre, footStrength)
SCENE_ELEMENT("light", "StageLight")

namespace {

// Where a ray enters a box around the origin; below 0 when it misses.
float entry(const Ray &ray, Vec3 half) {
    float in = 0, out = std::numeric_limits<float>::max();
    for (int axis = 0; axis < 3; ++axis) {
        float a = (-half[axis] - ray.origin[axis]) / ray.direction[axis], b = (half[axis] - ray.origin[axis]) / ray.direction[axis];
        if (a > b)
            std::swap(a, b);
        in = std::max(in, a);
        out = std::min(out, b);
    }
    return in <= out ? in : -1;
}

} // namespace

void MeshRenderer::setMesh(MeshRef mesh) {
    if (mesh == mesh_)
        return;
    mesh_ = std::move(mesh);
    markListChanged();
}

void MeshRenderer::setMaterial(int part, MaterialRef material) {
    auto &own = materials_[part];
    if (material == own)
        return;
    own = std::move(material);
    markListChanged();
}

void StageSystem::regroup() {
    // Groups keep their memory: tiles appear and vanish all the time.
    for (Group &group : groups_)
        group.members.clear();
    for (MeshRenderer *renderer : MeshRenderer::allEnabled()) {
        const int parts = renderer->mesh_ ? std::min(renderer->mesh_->partCount(), MeshRenderer::kParts) : 0;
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
            group->members.emplace_back(renderer, static_cast<std::uint32_t>(layer));
        }
    }
    std::erase_if(groups_, [](const Group &group) { return group.members.empty(); });
    version_ = MeshRenderer::listVersion();
}

bool StageSystem::layersMoved() const {
    return std::any_of(groups_.begin(), groups_.end(), [](const Group &group) {
        return std::any_of(group.members.begin(), group.members.end(), [](const auto &member) {
            return member.first->object().layer() != static_cast<int>(member.second);
        });
    });
}

void StageSystem::fillInstances() {
    for (Group &group : groups_) {
        group.instances.resize(group.members.size());
        for (std::size_t i = 0; i < group.members.size(); ++i) {
            const MeshRenderer &renderer = *group.members[i].first;
            group.instances[i] = {renderer.object().worldMatrix(), renderer.colors[group.part], renderer.uvs[group.part]};
        }
    }
}

Light StageSystem::light() const {
    Light light;
    if (!StageLight::allEnabled().empty()) {
        const StageLight *lamp = StageLight::allEnabled().front();
        const Color strength{lamp->intensity, lamp->intensity, lamp->intensity, 1};
        light = {lamp->object().rotation() * Vec3(0, 0, 1), lamp->color * strength, lamp->ambient, lamp->shadows && shadows,
                 lamp->shadowCentre, lamp->shadowRadius, lamp->shadowStrength, lamp->footStrength};
    }
    return light;
}

void StageSystem::draw() {
    cameras_ = Camera::allEnabled();
    if (cameras_.empty())
        return;
    // With another version some members may be gone: they are not to be asked any more.
    if (version_ != MeshRenderer::listVersion() || layersMoved())
        regroup();
    fillInstances();
    const Light lamp = light();
    const auto lower = [](auto *a, auto *b) { return a->depth < b->depth; };
    if (!std::is_sorted(cameras_.begin(), cameras_.end(), lower)) // a stable sort asks for memory
        std::stable_sort(cameras_.begin(), cameras_.end(), lower);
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
        view.light = lamp;
        view.target = camera->target.get();
        Renderer::current().drawMeshes(view, batches_);
    }
}

RayHit StageSystem::hit(const Ray &ray, std::uint32_t layers) {
    RayHit nearest;
    for (const SolidCollider *collider : SolidCollider::allEnabled()) {
        SceneObject &object = collider->object();
        if (!(layers & (1u << object.layer())) || glm::determinant(object.worldMatrix()) == 0)
            continue; // what is flat has no inside
        const Mat4 toLocal = glm::inverse(object.worldMatrix());
        const Ray local{Vec3(toLocal * Vec4(ray.origin, 1)) - collider->centre, Vec3(toLocal * Vec4(ray.direction, 0))};
        const float distance = entry(local, collider->size / 2.0f);
        if (distance >= 0 && (!nearest || distance < nearest.distance))
            nearest = {&object, distance};
    }
    return nearest;
}
