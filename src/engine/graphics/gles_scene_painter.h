// GlesScenePainter: draws the meshes of all cameras into a texture, with smooth edges if wanted.
#pragma once

#include "engine/graphics/gles_mesh_painter.h"
#include "engine/graphics/mesh_scene_changes.h"

#include <memory>
#include <vector>

class GlesScenePainter {
public:
    // `samples` is the number of samples per pixel that smooth the edges; 0 turns this off.
    explicit GlesScenePainter(int samples);
    ~GlesScenePainter();

    using ShadowMaps = std::vector<std::unique_ptr<GlesShadowMap>>; // one for each pass; missing ones are created
    // Redraws the changed parts of the screen. The texture and the shadow maps must still contain the previous frame.
    void drawScreen(const MeshScene &scene, const MeshSceneChanges &changes, ShadowMaps &maps, const GlTexture &texture, Color background) {
        draw(scene, changes, maps, texture, &background);
    }
    // Draws a whole scene into a render target.
    void drawTarget(const MeshScene &scene, const GlTexture &target);

private:
    class WorkFramebuffer;
    void draw(const MeshScene &scene, const MeshSceneChanges &changes, ShadowMaps &maps, const GlTexture &texture, const Color *screenBackground);

    std::unique_ptr<WorkFramebuffer> multisampled_, singleSampled_;
    GlesMeshPainter painter_;
    ShadowMaps targetShadowMaps_;
};
