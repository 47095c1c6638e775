// GlesSceneFrame: draws whole solid scenes into textures, with several samples a pixel where that is wanted.
#pragma once

#include "engine/graphics/gles_solid_painter.h"
#include "engine/graphics/solid_changes.h"

#include <memory>
#include <vector>

class GlesSceneFrame {
public:
    explicit GlesSceneFrame(int samples);
    ~GlesSceneFrame();

    using ShadowMaps = std::vector<std::unique_ptr<GlesShadowMap>>; // one for each view
    // Only where something has changed, by whoever kept the texture and the maps. The screen's picture has a background and
    // stands upright; a target reads like any other texture.
    void draw(const SolidScene &scene, const SolidChanges &changes, ShadowMaps &maps, const GlTexture &into, const Color *background);
    // A target, from the beginning.
    void drawTarget(const SolidScene &scene, const GlTexture &target);

private:
    class WorkFrame;
    std::unique_ptr<WorkFrame> smooth_, plain_;
    GlesSolidPainter painter_;
    ShadowMaps targetMaps_;
};
