// GlesQuadPainter: draws quad lists with OpenGL ES into the bound framebuffer.
#pragma once

#include "engine/graphics/gles_objects.h"
#include "engine/graphics/quad_list.h"

class GlesQuadPainter {
public:
    GlesQuadPainter();
    ~GlesQuadPainter() { glDeleteVertexArrays(1, &vertexArray_); }
    // The first row of a framebuffer is the lowest one, but the first row of a texture is the highest one. So render targets,
    // which are used as textures, must be drawn upside down.
    void draw(const QuadList &list, int width, int height, bool upsideDown) { draw(list, width, height, upsideDown, 0, list.batches().size()); }
    // Draws only the batches from `firstBatch` up to, but not including, `endBatch`.
    void draw(const QuadList &list, int width, int height, bool upsideDown, std::size_t firstBatch, std::size_t endBatch);

private:
    void upload(const QuadList &list);

    GlProgram program_;
    GLint pixelToClip_;
    GLuint vertexArray_ = 0;
    GlStreamBuffer vertices_{GL_ARRAY_BUFFER}, indices_{GL_ELEMENT_ARRAY_BUFFER};
    GlTexture white_;
    std::uint64_t uploadedVersion_ = 0; // of the list that is in the buffers
};
