#include "engine/graphics/mesh.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

constexpr Vec3 kSize{0.6f, 0.8f, 0.5f};
constexpr float kRounding = 0.05f; // the radius of the edges
constexpr float kBackDepth = 0.1f; // how much of a tile belongs to its coloured back

void forEachTriangle(const MeshData &mesh, const MeshData::Part &part, const std::function<void(const MeshVertex &, const MeshVertex &, const MeshVertex &)> &action) {
    for (std::uint32_t i = part.firstIndex; i < part.firstIndex + part.indexCount; i += 3)
        action(mesh.vertices[mesh.indices[i]], mesh.vertices[mesh.indices[i + 1]], mesh.vertices[mesh.indices[i + 2]]);
}

TEST(MeshTest, ShapesAreClosedAndFaceOutwards) {
    const std::tuple<const char *, MeshData, float> shapes[] = {
        // The last value is the surface area. With rounded edges, it consists of six flat sides, quarters of cylinders and parts of a sphere.
        {"sharp box", Mesh::box(kSize), 2 * (0.6f * 0.8f + 0.8f * 0.5f + 0.5f * 0.6f)},
        {"round box", Mesh::box(kSize, kRounding, 6), 2.194f},
        {"tile", Mesh::tile(kSize, kRounding, kBackDepth, 6), 2.194f},
        {"quad", Mesh::quad({2, 3}), 6},
        {"ground", Mesh::ground({2, 3}), 6},
    };
    for (const auto &[name, mesh, surface] : shapes) {
        float area = 0;
        for (const MeshData::Part &part : mesh.parts)
            forEachTriangle(mesh, part, [&](const MeshVertex &a, const MeshVertex &b, const MeshVertex &c) {
                const Vec3 cross = glm::cross(b.position - a.position, c.position - a.position);
                area += glm::length(cross) / 2;
                for (const MeshVertex &corner : {a, b, c}) {
                    EXPECT_NEAR(glm::length(corner.normal), 1, 1e-4f) << name;
                    EXPECT_TRUE(glm::dot(cross, corner.normal) > 0 || glm::length(cross) < 1e-7f) << name << " has a triangle that faces inwards";
                }
            });
        EXPECT_NEAR(area, surface, 0.01f) << name;
    }
}

// A mahjong tile has three parts, which have different materials: the face with the picture, the rest of the ivory, and the coloured back.
TEST(MeshTest, ATileHasItsFaceTowardsPlusZAndItsBackTowardsMinusZ) {
    const MeshData tile = Mesh::tile(kSize, kRounding, kBackDepth);
    ASSERT_EQ(tile.parts.size(), 3u);
    forEachTriangle(tile, tile.parts[0], [](const MeshVertex &a, const MeshVertex &b, const MeshVertex &c) {
        for (const MeshVertex &corner : {a, b, c}) {
            EXPECT_GT(corner.position.z, kSize.z / 2 - kRounding - 0.001f);
            // The texture is upright when seen from the front, where +x is on the left.
            EXPECT_NEAR(corner.uv.x, 0.5f - corner.position.x / kSize.x, 1e-4f);
            EXPECT_NEAR(corner.uv.y, 0.5f - corner.position.y / kSize.y, 1e-4f);
        }
    });
    for (const int part : {1, 2})
        forEachTriangle(tile, tile.parts[part], [part](const MeshVertex &a, const MeshVertex &b, const MeshVertex &c) {
            const float backEnd = -kSize.z / 2 + kBackDepth, centre = (a.position.z + b.position.z + c.position.z) / 3;
            EXPECT_EQ(centre > backEnd, part == 1);
        });
}

} // namespace
