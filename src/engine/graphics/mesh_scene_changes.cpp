#include "engine/graphics/mesh_scene_changes.h"

#include "engine/graphics/list_changes.h"
#include "engine/graphics/view_bounds.h"

#include <cmath>
#include <cstring>
#include <limits>

namespace {

struct HeightRange {
    float low, high;
};

// Returns the heights in the world between which an object lies.
HeightRange heightRange(const MeshScene::Batch &batch, const Instance &instance) {
    const Mat4 &world = instance.world;
    const Vec3 halfSize = (batch.high - batch.low) / 2.0f;
    const float centre = (world * Vec4((batch.low + batch.high) / 2.0f, 1)).y;
    const float halfHeight = std::abs(world[0].y) * halfSize.x + std::abs(world[1].y) * halfSize.y + std::abs(world[2].y) * halfSize.z;
    return {centre - halfHeight, centre + halfHeight};
}

// Collects the changes of one pass: first the objects that have changed themselves, then those on which the changed objects
// cast or used to cast their shadows.
class PassChanges {
public:
    PassChanges(const View &view, int width, int height, int shadowMapSize)
        : view_(view), cameraBounds_(view, width, height), lightBounds_(view.light, shadowMapSize), shadowMapSize_(static_cast<float>(shadowMapSize)) {}

    // Adds the place of an object that has appeared, disappeared or changed, on the screen and in the shadow map.
    void add(const MeshScene::Batch &batch, const Instance &instance) {
        screen.extend(cameraBounds_.of(batch, instance));
        if (!view_.light.shadows || !batch.castsShadow())
            return;
        const PixelRect shadow = lightBounds_.of(batch, instance);
        shadowMap.extend(shadow);
        if (!shadow.empty())
            highestCaster_ = std::max(highestCaster_, heightRange(batch, instance).high);
    }
    void add(const MeshScene &scene, const MeshScene::Batch &batch) {
        for (const Instance &instance : scene.instances(batch))
            add(batch, instance);
    }
    void addShadowReceivers(const MeshScene &scene, const MeshScene::Pass &pass);
    void addWholeViewport() { screen.extend(cameraBounds_.viewport()); }

    PixelRect screen, shadowMap;

private:
    const View &view_;
    const ViewBounds cameraBounds_, lightBounds_;
    const float shadowMapSize_;
    float highestCaster_ = std::numeric_limits<float>::lowest(); // top of the highest changed object that casts a shadow
};

// Adds the parts of the screen where a shadow can have changed. The light that falls through the changed part of the shadow map
// forms a slanted beam. An object's shadows can have changed only where this beam passes it, between the object's lowest and
// highest point. So this adds the place of that piece of the beam on the screen, as far as the object covers it.
void PassChanges::addShadowReceivers(const MeshScene &scene, const MeshScene::Pass &pass) {
    if (shadowMap.empty())
        return;
    const bool isLightTooFlat = view_.light.direction.y > -0.1f; // shadows would be extremely long
    if (isLightTooFlat)
        return addWholeViewport();
    constexpr int kMargin = 6; // pixels by which the shader moves and blurs shadows
    const auto toClip = [&](int pixel) { return static_cast<float>(pixel) / shadowMapSize_ * 2 - 1; };
    const Vec2 low(toClip(shadowMap.left - kMargin), toClip(shadowMap.bottom - kMargin));
    const Vec2 high(toClip(shadowMap.right + kMargin), toClip(shadowMap.top + kMargin));
    // To cut the beam at the heights of an object, this matrix converts a position to x and y in the shadow map and its height in
    // the world. Usually the third value would be the distance from the light.
    Mat4 worldToLight = ViewBounds::lightView(view_.light);
    for (int column = 0; column < 4; ++column)
        worldToLight[column].z = column == 1 ? 1.0f : 0.0f;
    const Mat4 lightToWorld = glm::inverse(worldToLight);
    for (const MeshScene::Batch &batch : scene.batches(pass)) {
        if (!batch.material.lit)
            continue;
        for (const Instance &instance : scene.instances(batch)) {
            const HeightRange heights = heightRange(batch, instance);
            if (heights.low >= highestCaster_)
                continue; // nothing above the object can cast a shadow on it
            const PixelRect lightPixels = cameraBounds_.ofBox(lightToWorld, Vec3(low, heights.low), Vec3(high, std::min(heights.high, highestCaster_)));
            screen.extend(lightPixels.intersection(cameraBounds_.ofBox(instance.world, batch.low, batch.high)));
        }
    }
}

// Compares everything but the instances.
bool isSameBatch(const MeshScene::Batch &a, const MeshScene::Batch &b) {
    return a.mesh == b.mesh && a.part == b.part && a.material == b.material && a.textureVersion == b.textureVersion && a.low == b.low && a.high == b.high;
}

bool isSameInstance(const Instance &a, const Instance &b) {
    return std::memcmp(&a, &b, sizeof(Instance)) == 0;
}

} // namespace

MeshSceneChanges MeshSceneChanges::everything(const MeshScene &scene, int width, int height, int shadowMapSize) {
    return {{0, 0, width, height}, std::vector<PixelRect>(scene.passes().size(), PixelRect{0, 0, shadowMapSize, shadowMapSize})};
}

// Compares what the cameras show in two frames. Returns the parts of the screen and of the shadow maps that have to be redrawn.
// A pass is what one camera shows, a batch all objects with the same mesh and material, and an instance one object.
MeshSceneChanges MeshSceneChanges::between(const MeshScene &previous, const MeshScene &current, int width, int height, int shadowMapSize) {
    MeshSceneChanges changes;
    if (previous.passes().size() != current.passes().size())
        return everything(current, width, height, shadowMapSize);
    for (std::size_t i = 0; i < current.passes().size(); ++i) {
        const MeshScene::Pass &previousPass = previous.passes()[i], &pass = current.passes()[i];
        if (previousPass.view.light != pass.view.light || previousPass.view.viewport != pass.view.viewport)
            return everything(current, width, height, shadowMapSize);
        PassChanges passChanges(pass.view, width, height, shadowMapSize);
        const auto ignoreUnchanged = [](const Instance &, const Instance &) {};
        const auto compareInstances = [&](const MeshScene::Batch &previousBatch, const MeshScene::Batch &batch) {
            const auto addChange = [&](const Instance &removedOrAdded) { passChanges.add(batch, removedOrAdded); };
            compareLists<Instance>(previous.instances(previousBatch), current.instances(batch), isSameInstance, ignoreUnchanged, addChange, addChange);
        };
        const auto addRemovedBatch = [&](const MeshScene::Batch &batch) { passChanges.add(previous, batch); };
        const auto addNewBatch = [&](const MeshScene::Batch &batch) { passChanges.add(current, batch); };
        compareLists<MeshScene::Batch>(previous.batches(previousPass), current.batches(pass), isSameBatch, compareInstances, addRemovedBatch, addNewBatch);
        if (previousPass.view == pass.view)
            passChanges.addShadowReceivers(current, pass);
        else
            passChanges.addWholeViewport();
        changes.screen.extend(passChanges.screen);
        changes.shadowMaps.push_back(passChanges.shadowMap);
    }
    return changes;
}
