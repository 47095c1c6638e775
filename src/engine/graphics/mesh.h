// Meshes: shapes made of triangles in named parts, each of which may have its own material.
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
    std::vector<std::uint32_t> indices; // clockwise seen from outside
    std::vector<Part> parts;
    // A simpler shape for each part's shadow; without any they cast their own.
    std::vector<Part> shadows;
};

// What a back end keeps of a mesh.
class MeshHandle {
public:
    virtual ~MeshHandle() = default;
};

class Mesh {
public:
    // Goes to the renderer in use.
    explicit Mesh(const MeshData &data);
    int partCount() const { return partCount_; }
    const std::shared_ptr<MeshHandle> &handle() const { return handle_; }
    Vec3 low() const { return low_; } // the corners of the box around it
    Vec3 high() const { return high_; }

    // A tile: a box of this size around the origin with rounded edges. Part 0 is its face (towards +z, with the
    // whole texture upright on it), part 1 the body, part 2 the coloured back (a layer of `backDepth` at -z).
    static MeshData tile(Vec3 size, float rounding, float backDepth, int steps = 2);
    // A flat rectangle around the origin facing -z, towards a camera that looks along +z.
    static MeshData quad(Vec2 size);
    // A flat rectangle on the ground facing up.
    static MeshData ground(Vec2 size, Vec2 repeats = Vec2(1));
    static MeshData box(Vec3 size, float rounding = 0, int steps = 2);

private:
    std::shared_ptr<MeshHandle> handle_;
    int partCount_;
    Vec3 low_, high_;
};
using MeshRef = std::shared_ptr<Mesh>;
