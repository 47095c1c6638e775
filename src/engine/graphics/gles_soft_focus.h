// GlesSoftFocus: shows what lies behind a message or a modal window out of focus. A quad with the texture Renderer::backdrop()
// covers the whole screen, or the part above its lower edge, with a blurred picture of everything that is drawn before it. Its
// colour darkens the picture, and its opacity fades it in.
//
// The blurred pictures are small and always up to date. Only the parts that have changed are blurred again.
#pragma once

#include "engine/graphics/gles_quad_painter.h"
#include "engine/graphics/quad_changes.h"

#include <memory>
#include <vector>

class GlesSoftFocus {
public:
    GlesSoftFocus();
    ~GlesSoftFocus() { glDeleteVertexArrays(1, &vertexArray_); }

    // Updates the blurred pictures. `scene` shows what the cameras see, and `changedSceneRect` is the part of it that differs from
    // the last call. Returns the parts of the screen where a blurred picture has changed.
    DirtyRects update(const QuadList &list, const Texture *backdrop, const GlTexture &scene, const PixelRect &changedSceneRect, GlesQuadPainter &painter);
    // Returns whether an opaque blurred picture covers the scene, which then need not be drawn.
    bool hidesScene() const { return firstVisibleBatch_ > 0; }
    // Draws the list into the current framebuffer, which has the size of the screen. Leaves out what an opaque picture covers.
    void draw(const QuadList &list, int width, int height, GlesQuadPainter &painter) const;
    void reset() { layers_.clear(); }

private:
    // What lies behind one backdrop: as it is, a little out of focus, and completely.
    struct Layer {
        Layer(int width, int height) : sharp(width, height), halfDone(width, height), blurred(width, height) {}
        std::size_t batch = 0;      // of the backdrop
        std::size_t indexCount = 0; // of that batch, which contains several backdrops if nothing lies between them
        QuadChanges changes;
        GlTexture sharp, halfDone, blurred;
    };
    void redraw(std::size_t index, const QuadList &list, const GlTexture &scene, GlesQuadPainter &painter) const;
    void drawBackdrop(const Layer &layer, const QuadList &list, int screenHeight, bool darkens) const;
    void fill(const GlProgram &program, GLint stepUniform, const GlTexture &source, Vec2 step, const GlTexture &target) const;
    void drawTriangle(const GlTexture &source) const;

    GlProgram shrink_, blur_, show_;
    GLint shrinkStep_, blurStep_, showColor_, showDarkness_, showEdge_;
    GLuint vertexArray_ = 0; // empty, because the shader computes the corners
    std::vector<std::unique_ptr<Layer>> layers_;
    std::size_t firstVisibleBatch_ = 0;
};
