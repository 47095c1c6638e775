#include "engine/graphics/gles_instances.h"

#include <cstddef>

// Collects the objects that can cover a pixel of this rectangle. A batch is all objects with the same mesh and material, which
// are drawn in one call; it gets a range in the list of visible objects.
void GlesInstances::add(const MeshScene &scene, const MeshScene::Pass &pass, const ViewBounds &bounds, const PixelRect &rect,
                        std::vector<BatchRange> &ranges) {
    for (const MeshScene::Batch &batch : scene.batches(pass)) {
        const std::size_t first = visible_.size();
        for (const Instance &instance : scene.instances(batch))
            if (!bounds.of(batch, instance).intersection(rect).empty())
                visible_.push_back(instance);
        if (visible_.size() > first)
            ranges.push_back({&batch, first, visible_.size() - first});
    }
}

void GlesInstances::upload() {
    buffer_.reset(visible_.size() * sizeof(Instance));
    buffer_.write(0, visible_.data(), visible_.size() * sizeof(Instance));
}

// Passes the objects of a range to the shaders as attributes: the columns of their matrices as 3 to 6, their colours as 7 and
// their parts of the texture as 8. With a divisor of 1, the values change from object to object, not from vertex to vertex.
void GlesInstances::bind(const BatchRange &range) const {
    buffer_.bind();
    const auto setAttribute = [&](GLuint index, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, 4, GL_FLOAT, GL_FALSE, sizeof(Instance), reinterpret_cast<void *>(range.firstInstance * sizeof(Instance) + offset));
        glVertexAttribDivisor(index, 1);
    };
    for (GLuint column = 0; column < 4; ++column)
        setAttribute(3 + column, offsetof(Instance, world) + column * sizeof(Vec4));
    setAttribute(7, offsetof(Instance, color));
    setAttribute(8, offsetof(Instance, uv));
}

void GlesInstances::draw(const BatchRange &range, const MeshData::Part &part) const {
    glBindVertexArray(range.mesh().vertexArray);
    bind(range);
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                            reinterpret_cast<void *>(static_cast<std::size_t>(part.firstIndex) * 4), static_cast<GLsizei>(range.instanceCount));
}
