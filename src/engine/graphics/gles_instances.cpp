#include "engine/graphics/gles_instances.h"

#include <glm/gtc/matrix_access.hpp>

#include <algorithm>
#include <cstddef>

Frustum::Frustum(const Mat4 &viewProjection) {
    const Vec4 last = glm::row(viewProjection, 3);
    for (int axis = 0; axis < 3; ++axis)
        for (int side = 0; side < 2; ++side) {
            const Vec4 plane = last + glm::row(viewProjection, axis) * (side ? -1.0f : 1.0f);
            planes_[static_cast<std::size_t>(axis * 2 + side)] = plane / glm::length(Vec3(plane));
        }
}

bool Frustum::sees(Vec3 centre, float radius) const {
    return std::all_of(planes_.begin(), planes_.end(), [&](const Vec4 &plane) { return glm::dot(plane, Vec4(centre, 1)) > -radius; });
}

void GlesInstances::add(const SolidScene &scene, const SolidScene::Shown &shown, const Mat4 &viewProjection, std::vector<Run> &runs) {
    const Frustum frustum(viewProjection);
    for (const SolidScene::Batch &batch : scene.batches(shown)) {
        const Vec4 centre((batch.low + batch.high) / 2.0f, 1);
        const float radius = glm::length(batch.high - batch.low) / 2;
        const std::size_t first = seen_.size();
        for (const Instance &instance : scene.instances(batch)) {
            const float scale = std::max({glm::length(instance.world[0]), glm::length(instance.world[1]), glm::length(instance.world[2])});
            if (frustum.sees(Vec3(instance.world * centre), radius * scale))
                seen_.push_back(instance);
        }
        if (seen_.size() > first)
            runs.push_back({&batch, first, seen_.size() - first});
    }
}

void GlesInstances::upload() {
    buffer_.begin(seen_.size() * sizeof(Instance));
    buffer_.put(0, seen_.data(), seen_.size() * sizeof(Instance));
}

void GlesInstances::bind(const Run &run) const {
    buffer_.bind();
    const auto column = [&](GLuint index, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, 4, GL_FLOAT, GL_FALSE, sizeof(Instance), reinterpret_cast<void *>(run.first * sizeof(Instance) + offset));
        glVertexAttribDivisor(index, 1);
    };
    for (GLuint i = 0; i < 4; ++i)
        column(3 + i, offsetof(Instance, world) + i * sizeof(Vec4));
    column(7, offsetof(Instance, color));
    column(8, offsetof(Instance, uv));
}

void GlesInstances::draw(const Run &run, const MeshData::Part &part) const {
    glBindVertexArray(run.mesh().array);
    bind(run);
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                            reinterpret_cast<void *>(static_cast<std::size_t>(part.firstIndex) * 4), static_cast<GLsizei>(run.count));
}
