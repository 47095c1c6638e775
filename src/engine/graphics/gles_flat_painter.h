// Draws flat lists with OpenGL ES, into whatever frame is bound.
#pragma once

#include "engine/graphics/flat_list.h"
#include "engine/graphics/gles_objects.h"

class GlesFlatPainter {
public:
    GlesFlatPainter();
    ~GlesFlatPainter() { glDeleteVertexArrays(1, &array_); }
    // A target's first row is its lowest one: `upsideDown` makes it read like any other texture.
    void draw(const FlatList &list, int width, int height, bool upsideDown);

private:
    void upload(const FlatList &list);

    GlProgram program_;
    GLint screenPlace_;
    GLuint array_ = 0;
    GlStream vertices_{GL_ARRAY_BUFFER}, indices_{GL_ELEMENT_ARRAY_BUFFER};
    GlTexture white_;
    std::uint64_t uploaded_ = 0; // the version that the buffers hold
};
