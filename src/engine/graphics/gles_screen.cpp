#include "engine/graphics/gles_screen.h"

#include <utility>

// Starts with empty textures if the size of the screen or its background has changed. Otherwise they still show the previous
// frame, and only its changes are drawn.
void GlesScreen::prepareTextures(Color background, int width, int height) {
    mustRedrawAll_ = !complete_ || complete_->width() != width || complete_->height() != height || background != background_;
    if (!mustRedrawAll_)
        return;
    sceneOnly_ = std::make_unique<GlTexture>(width, height);
    complete_ = std::make_unique<GlTexture>(width, height);
    background_ = background;
    quadChanges_.reset();
    softFocus_.reset();
}

// Redraws the rectangles of the screen that have changed (`dirty`). One texture keeps the 3D scene alone, so that 2D quads can disappear
// without drawing the scene again; the other shows both. Quads with the texture `backdrop` lie behind message boxes and show a blurred
// picture of everything behind them. softFocus_ makes that picture, and draws all quads. Returns false if nothing has changed.
bool GlesScreen::draw(MeshScene &scene, const QuadList &list, const Texture *backdrop, Color background, int width, int height,
                      GlesScenePainter &scenePainter, GlesQuadPainter &quadPainter) {
    prepareTextures(background, width, height);
    const PixelRect changedSceneRect = drawScene(scene, scenePainter);
    DirtyRects dirty = quadChanges_.update(list, height);
    const DirtyRects blurred = softFocus_.update(list, backdrop, *sceneOnly_, changedSceneRect, quadPainter);
    for (const PixelRect &rect : blurred.list())
        dirty.add(rect);
    dirty.clipTo({0, 0, width, height});
    if (dirty.list().empty())
        return false;
    if (!softFocus_.hidesScene()) // a blurred picture can cover the whole scene
        for (const PixelRect &rect : dirty.list())
            copyPixels(sceneOnly_->framebuffer, complete_->framebuffer, rect);
    glBindFramebuffer(GL_FRAMEBUFFER, complete_->framebuffer);
    glViewport(0, 0, width, height);
    for (const PixelRect &rect : dirty.list()) {
        const GlScissor scissor(rect);
        softFocus_.draw(list, width, height, quadPainter);
    }
    copyPixels(complete_->framebuffer, 0, {0, 0, width, height}); // all of it, because the window does not keep its content
    return true;
}

// Redraws what has changed in the 3D scene since the previous frame, and returns the part of the screen where that is.
PixelRect GlesScreen::drawScene(MeshScene &scene, GlesScenePainter &painter) {
    if (!mustRedrawAll_ && scene == scene_)
        return {};
    const int width = sceneOnly_->width(), height = sceneOnly_->height();
    const MeshSceneChanges changes = mustRedrawAll_ ? MeshSceneChanges::everything(scene, width, height, GlesShadowMap::kSize)
                                                    : MeshSceneChanges::between(scene_, scene, width, height, GlesShadowMap::kSize);
    if (scene.empty()) {
        glBindFramebuffer(GL_FRAMEBUFFER, sceneOnly_->framebuffer);
        glClearColor(background_.r, background_.g, background_.b, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    } else {
        painter.drawScreen(scene, changes, shadowMaps_, *sceneOnly_, background_);
    }
    std::swap(scene, scene_); // the caller gets the previous scene and can reuse its memory
    return changes.screen;
}
