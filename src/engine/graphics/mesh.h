// Mesh: a shape made of triangles. It consists of one or more parts, each of which can have its own material.
#pragma once

#include "engine/scene/math.h"

#include <cstdint>
#include <memory>
#include <vector>

struct MeshVertex {
    Vec3 position;
    Vec3 normal;
    Vec2 uv; // 0 to 1 from the top left of the texture
};

struct MeshData {
    struct Part {
        std::uint32_t firstIndex = 0, indexCount = 0;
    };
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> indices; // three for each triangle, clockwise seen from outside
    std::vector<Part> parts;
    // The simpler triangles that cast the shadow of each part. If the list is empty, the parts themselves cast their shadows.
    std::vector<Part> shadows;
};

// What a renderer stores for a mesh. Each renderer derives its own class.
class MeshHandle {
public:
    virtual ~MeshHandle() = default;
};

class Mesh {
public:
    // Uploads the data to the current renderer.
    explicit Mesh(const MeshData &data);
    int partCount() const { return partCount_; }
    const std::shared_ptr<MeshHandle> &handle() const { return handle_; }
    // The opposite corners of the bounding box.
    Vec3 low() const { return low_; }
    Vec3 high() const { return high_; }

    // All shapes are centred on the origin. `rounding` is the radius of the edges, and `steps` the number of segments that
    // approximate it.

    // A mahjong tile with three parts: 0 is the face (towards +z, with the whole texture upright on it), 1 the body, and 2 the
    // coloured back (towards -z, `backDepth` thick).
    static MeshData tile(Vec3 size, float rounding, float backDepth, int steps = 2);
    // A vertical rectangle that faces -z, towards a camera that looks along +z.
    static MeshData quad(Vec2 size);
    // A horizontal rectangle that faces up. The texture is repeated this often in each direction.
    static MeshData ground(Vec2 size, Vec2 repeats = Vec2(1));
    static MeshData box(Vec3 size, float rounding = 0, int steps = 2);

private:
    std::shared_ptr<MeshHandle> handle_;
    int partCount_;
    Vec3 low_, high_;
};
using MeshRef = std::shared_ptr<Mesh>;
