// Camera: draws the 3D objects of certain layers, looking along the z axis of its own object. If there are several cameras,
// those with a higher depth draw over the others. Widgets are always in front of them.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/scene/layers.h"
#include "engine/scene/tracked_component.h"
#include "engine/scene/scene_class.h"

#include <cstdint>

struct Ray {
    Vec3 origin, direction;
};

// A set of layers, with one bit each. Scene files list the names or indices of the layers, separated by spaces.
struct LayerMask {
    std::uint32_t bits = ~0u;
    bool has(int layer) const { return bits >> layer & 1; }
};
template <>
struct FieldParser<LayerMask> {
    static bool parse(std::string_view text, LayerMask &mask);
};

class Camera : public TrackedComponent<Camera> {
public:
    bool orthographic = false;
    float fieldOfView = 40;     // vertical, in degrees
    float orthographicSize = 5; // half the visible height, in world units
    float nearPlane = 0.01f, farPlane = 100;
    Vec4 viewport{0, 0, 1, 1}; // fractions of the screen: x, y from the bottom left, width, height
    LayerMask layers;          // that it draws
    int depth = 0;
    bool clearsColor = false, clearsDepth = true;
    Color background{0.05f, 0.09f, 0.07f, 1};
    TextureRef target; // nullptr: the screen
    // On screens that are narrower than this ratio of width to height, the field of view grows so that the visible width stays
    // the same. 0 turns this off.
    float minimumAspect = 0;

    Color backgroundColor() const { return background; }
    void setBackgroundColor(Color color) { background = color; }

    Mat4 viewMatrix() const;
    Mat4 projectionMatrix() const;
    // Screen positions are in pixels from the bottom left, as in Input. Their z is the distance from the camera
    // along its viewing direction.
    Vec3 worldToScreen(Vec3 position) const;
    Vec3 screenToWorld(Vec3 position) const;
    Ray ray(Vec2 screenPosition) const;

private:
    float aspect() const;
};
