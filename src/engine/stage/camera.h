// Camera: looks at the solid objects of its layers along its object's z axis. Several cameras draw over each other,
// lower depth first; all of them lie below the widgets.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/scene/layers.h"
#include "engine/scene/tracked_component.h"
#include "engine/scene/scene_class.h"

#include <cstdint>

struct Ray {
    Vec3 origin, direction;
};

// A bit for each layer. Files give the layers' names or numbers, separated by spaces.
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
    float fieldOfView = 40; // degrees, from top to bottom
    float orthographicSize = 5; // half the height that it sees
    float nearPlane = 0.01f, farPlane = 100;
    Vec4 viewport{0, 0, 1, 1}; // fractions of the screen: x, y from the bottom left, width, height
    LayerMask layers; // that it sees
    int depth = 0;
    bool clearsColor = false, clearsDepth = true;
    Color background{0.05f, 0.09f, 0.07f, 1};
    TextureRef target; // none: the screen
    // Keeps this much of the width in sight on narrower screens: the field grows with them. 0: never.
    float minimumAspect = 0;

    Color backgroundColor() const { return background; }
    void setBackgroundColor(Color color) { background = color; }

    Mat4 viewMatrix() const;
    Mat4 projectionMatrix() const;
    // Between the world and places of Input, pixels from the bottom left; z is the distance from the camera.
    Vec3 worldToScreen(Vec3 place) const;
    Vec3 screenToWorld(Vec3 place) const;
    Ray ray(Vec2 screenPlace) const;

private:
    float aspect() const;
};
