#include "engine/graphics/gles_flat_painter.h"

#include <cstddef>

namespace {

const char *const kFlatVertex = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform vec4 screen; // scale and offset from pixels to the target
out vec2 uvAt; out vec4 colorAt;
void main() {
    gl_Position = vec4(position * screen.xy + screen.zw, 0.0, 1.0);
    uvAt = uv;
    colorAt = vec4(color.rgb * color.a, color.a);
})";

const char *const kFlatFragment = R"(
uniform sampler2D picture;
in vec2 uvAt; in vec4 colorAt;
out vec4 pixel;
void main() { pixel = texture(picture, uvAt) * colorAt; })";

Picture whitePixel() {
    Picture pixel(1, 1);
    pixel.pixels = {255, 255, 255, 255};
    return pixel;
}

} // namespace

GlesFlatPainter::GlesFlatPainter() : program_("", kFlatVertex, kFlatFragment), screenPlace_(program_.place("screen")), white_(whitePixel(), {}) {
    glGenVertexArrays(1, &array_);
    glBindVertexArray(array_);
    vertices_.bind();
    indices_.bind();
    const auto at = [](std::size_t offset) { return reinterpret_cast<void *>(offset); };
    for (GLuint i = 0; i < 3; ++i)
        glEnableVertexAttribArray(i);
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(FlatVertex), at(offsetof(FlatVertex, position)));
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(FlatVertex), at(offsetof(FlatVertex, uv)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(FlatVertex), at(offsetof(FlatVertex, color)));
}

void GlesFlatPainter::upload(const FlatList &list) {
    uploaded_ = list.version();
    vertices_.begin(list.vertices().size_bytes());
    vertices_.put(0, list.vertices().data(), list.vertices().size_bytes());
    indices_.begin(list.vertices().size() / 4 * 6 * sizeof(std::uint32_t));
    std::size_t at = 0;
    for (const FlatBatch &batch : list.batches()) {
        const std::size_t size = batch.indices.size() * sizeof(std::uint32_t);
        indices_.put(at, batch.indices.data(), size);
        at += size;
    }
}

void GlesFlatPainter::draw(const FlatList &list, int width, int height, bool upsideDown) {
    if (list.batches().empty())
        return;
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glUseProgram(program_.name);
    const float up = upsideDown ? 1.0f : -1.0f;
    glUniform4f(screenPlace_, 2.0f / static_cast<float>(width), 2.0f * up / static_cast<float>(height), -1, -up);
    glBindVertexArray(array_);
    if (list.version() != uploaded_)
        upload(list);
    std::size_t at = 0;
    for (const FlatBatch &batch : list.batches()) {
        glBindTexture(GL_TEXTURE_2D, batch.texture ? static_cast<const GlTexture *>(batch.texture)->name : white_.name);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.indices.size()), GL_UNSIGNED_INT, reinterpret_cast<void *>(at));
        at += batch.indices.size() * sizeof(std::uint32_t);
    }
}
