// MeshSceneChanges: the pixels in which two frames of a scene can differ. Only these have to be redrawn.
#pragma once

#include "engine/graphics/mesh_scene.h"
#include "engine/graphics/pixel_rect.h"

#include <vector>

struct MeshSceneChanges {
    PixelRect screen;
    std::vector<PixelRect> shadowMaps; // one for each pass of the scene

    // For a scene that has to be drawn completely. `shadowMapSize` is the width and height of a shadow map.
    static MeshSceneChanges everything(const MeshScene &scene, int width, int height, int shadowMapSize);
    static MeshSceneChanges between(const MeshScene &previous, const MeshScene &current, int width, int height, int shadowMapSize);
};
