// GlesScreen: the content of the screen. It is kept from frame to frame, and only what has changed is redrawn. A frame
// without changes costs almost nothing.
#pragma once

#include "engine/graphics/gles_quad_painter.h"
#include "engine/graphics/gles_scene_painter.h"
#include "engine/graphics/gles_soft_focus.h"
#include "engine/graphics/quad_changes.h"

#include <memory>

class GlesScreen {
public:
    // Draws the scene with the quads over it, and copies the result to the window. Returns false if nothing has changed.
    // Takes the content of `scene` and leaves an outdated scene there.
    // `backdrop` is the texture of Renderer::backdrop().
    bool draw(MeshScene &scene, const QuadList &list, const Texture *backdrop, Color background, int width, int height, GlesScenePainter &scenePainter,
              GlesQuadPainter &quadPainter);
    // Makes the next call of draw() redraw everything.
    void reset() { complete_.reset(); }
    GLuint framebuffer() const { return complete_ ? complete_->framebuffer : 0; }

private:
    PixelRect drawScene(MeshScene &scene, GlesScenePainter &painter);
    void prepareTextures(Color background, int width, int height);

    std::unique_ptr<GlTexture> sceneOnly_, complete_; // without and with the quads
    GlesScenePainter::ShadowMaps shadowMaps_;
    MeshScene scene_;
    QuadChanges quadChanges_;
    GlesSoftFocus softFocus_;
    Color background_;
    bool mustRedrawAll_ = true;
};
