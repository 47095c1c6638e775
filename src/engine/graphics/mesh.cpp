#include "engine/graphics/mesh.h"

#include "engine/graphics/renderer.h"

#include <algorithm>

namespace {

// Builds a box whose sides are grids. Grid points near an edge are moved onto the rounded surface.
class BoxBuilder {
public:
    // Chooses the positions of the grid lines along each axis: one at each end or, if the edges are rounded, several that lie
    // closer together towards the end.
    BoxBuilder(Vec3 size, float rounding, int steps) : half_(size / 2.0f), rounding_(rounding) {
        for (int axis = 0; axis < 3; ++axis)
            for (int i = 0; i <= steps; ++i) {
                const float angle = glm::half_pi<float>() * static_cast<float>(i) / steps;
                const float inset = rounding * (1 - std::sin(angle));
                const float position = half_[axis] - rounding + (rounding - inset);
                gridLines_[axis].push_back(position);
                gridLines_[axis].push_back(-position);
                if (rounding == 0)
                    break;
            }
    }
    // Adds a grid line, so that a part can end there.
    void split(int axis, float position) { gridLines_[axis].push_back(position); }

    // `partOf(side, centre)` returns the part to which a triangle belongs. The sides 0 to 5 face +x, -x, +y, -y, +z and -z.
    // The part `shadowPart` casts the shadow of the whole box.
    template <class PartOf>
    MeshData build(int partCount, int shadowPart, PartOf partOf) {
        for (auto &lines : gridLines_)
            std::sort(lines.begin(), lines.end());
        std::vector<std::vector<std::uint32_t>> parts(partCount);
        for (int side = 0; side < 6; ++side)
            addSide(side, [&](Vec3 centre) -> auto & { return parts[partOf(side, centre)]; });
        for (const auto &indices : parts) {
            data_.parts.push_back({static_cast<std::uint32_t>(data_.indices.size()), static_cast<std::uint32_t>(indices.size())});
            data_.indices.insert(data_.indices.end(), indices.begin(), indices.end());
        }
        addShadow(static_cast<std::size_t>(shadowPart));
        return std::move(data_);
    }

private:
    // Adds the triangles that cast the shadow: a plain box slightly below the surface, so that the surface is not in its own
    // shadow. A corner's number is a sum of bits that say on which side of each axis it lies: 1 stands for +x, 2 for +y, 4 for
    // +z.
    void addShadow(std::size_t shadowPart) {
        const Vec3 inner = half_ - rounding_ / 4;
        const auto firstVertex = static_cast<std::uint32_t>(data_.vertices.size()), firstIndex = static_cast<std::uint32_t>(data_.indices.size());
        for (int i = 0; i < 8; ++i)
            data_.vertices.push_back({{i & 1 ? inner.x : -inner.x, i & 2 ? inner.y : -inner.y, i & 4 ? inner.z : -inner.z}, {}, {}});
        for (std::uint32_t u = 1; u <= 4; u *= 2) {
            const std::uint32_t v = u == 4 ? 1 : u * 2, w = 7 - u - v; // adds two opposite sides, along u and v and across w
            for (const std::uint32_t corner : {0u, u + v, u, 0u, v, u + v})
                data_.indices.push_back(firstVertex + corner);
            for (const std::uint32_t corner : {w, w + u, w + u + v, w, w + u + v, w + v})
                data_.indices.push_back(firstVertex + corner);
        }
        data_.shadows.resize(data_.parts.size());
        data_.shadows[shadowPart] = {firstIndex, 36};
    }

    // Adds one side of the box as a grid of triangles. The sides 0 to 5 face +x, -x, +y, -y, +z and -z. `indicesFor` returns
    // the list for a triangle with this centre, because a side can consist of several parts.
    template <class IndicesFor>
    void addSide(int side, IndicesFor indicesFor) {
        const int axis = side / 2, u = (axis + 1) % 3, v = (axis + 2) % 3;
        const float sign = side % 2 ? -1.0f : 1.0f;
        const auto firstVertex = static_cast<std::uint32_t>(data_.vertices.size());
        const auto rows = static_cast<std::uint32_t>(gridLines_[v].size());
        for (const float positionU : gridLines_[u])
            for (const float positionV : gridLines_[v]) {
                Vec3 point;
                point[axis] = sign * half_[axis];
                point[u] = positionU;
                point[v] = positionV;
                addVertex(point, axis, sign);
            }
        for (std::uint32_t i = 0; i + 1 < gridLines_[u].size(); ++i)
            for (std::uint32_t j = 0; j + 1 < rows; ++j) {
                const std::uint32_t a = firstVertex + i * rows + j, b = a + rows, c = b + 1, d = a + 1;
                addTriangle(a, b, c, sign, indicesFor);
                addTriangle(a, c, d, sign, indicesFor);
            }
    }

    // Adds a point of a side's grid. Near an edge it moves onto the rounded surface, where every point has the same distance to
    // a smaller box inside: the radius of the edges.
    void addVertex(Vec3 point, int axis, float sign) {
        const Vec3 inner = glm::clamp(point, -half_ + rounding_, half_ - rounding_);
        Vec3 normal(0);
        normal[axis] = sign;
        if (rounding_ > 0 && glm::length(point - inner) > 1e-9f)
            normal = glm::normalize(point - inner);
        const Vec3 position = rounding_ > 0 ? inner + normal * rounding_ : point;
        // The texture is projected along the z axis and is upright on the sides towards +z and -z. Seen from the front, the side
        // towards +z has +x on the left.
        const float right = axis == 2 && sign > 0 ? -position.x : position.x;
        data_.vertices.push_back({position, normal, {0.5f + right / (2 * half_.x), 0.5f - position.y / (2 * half_.y)}});
    }

    // Adds a triangle to the part of the mesh in which its centre lies. Its corners have to be clockwise seen from outside, so
    // they are swapped on the sides that face in a negative direction.
    template <class IndicesFor>
    void addTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c, float sign, IndicesFor indicesFor) {
        const Vec3 centre = (data_.vertices[a].position + data_.vertices[b].position + data_.vertices[c].position) / 3.0f;
        auto &indices = indicesFor(centre);
        if (sign < 0)
            std::swap(b, c);
        indices.insert(indices.end(), {a, b, c});
    }

    Vec3 half_;
    float rounding_;
    std::vector<float> gridLines_[3]; // positions along each axis
    MeshData data_;
};

// Returns a rectangle around the origin with the sides `right` and `up`, on which the texture is repeated. It can only be seen
// from the side to which `normal` points, because graphics cards hide triangles whose corners are not clockwise.
MeshData rectangle(Vec3 right, Vec3 up, Vec3 normal, Vec2 repeats) {
    MeshData data;
    for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)})
        data.vertices.push_back({right * (corner.x - 0.5f) + up * (0.5f - corner.y), normal, corner * repeats});
    // The corners above are clockwise for a viewer who sees `right` on the right and `up` at the top. In left-handed coordinates,
    // the cross product points away from this viewer.
    const bool isSeenFromBehind = glm::dot(glm::cross(right, up), normal) > 0;
    if (isSeenFromBehind)
        data.indices = {0, 2, 1, 0, 3, 2};
    else
        data.indices = {0, 1, 2, 0, 2, 3};
    data.parts = {{0, 6}};
    return data;
}

} // namespace

Mesh::Mesh(const MeshData &data)
    : handle_(Renderer::current().createMesh(data)), partCount_(static_cast<int>(data.parts.size())), low_(1e9f), high_(-1e9f) {
    for (const MeshVertex &vertex : data.vertices) {
        low_ = glm::min(low_, vertex.position);
        high_ = glm::max(high_, vertex.position);
    }
}

// Returns a mahjong tile with three parts for different materials: 0 is the face, 1 the body and 2 the coloured back. The body
// also casts the shadow of the whole tile, so that it is drawn only once. All sizes are in world units.
MeshData Mesh::tile(Vec3 size, float rounding, float backDepth, int steps) {
    BoxBuilder builder(size, rounding, steps);
    const float backEnd = -size.z / 2 + backDepth;
    builder.split(/* axis: z */ 2, backEnd); // lets triangles end where the back meets the body
    constexpr int kFaceSide = 4; // +z
    return builder.build(/* partCount */ 3, /* shadowPart */ 1, [=](int side, Vec3 centre) {
        if (side == kFaceSide)
            return 0;
        return centre.z > backEnd ? 1 : 2;
    });
}

MeshData Mesh::box(Vec3 size, float rounding, int steps) {
    return BoxBuilder(size, rounding, steps).build(/* partCount */ 1, /* shadowPart */ 0, [](int, Vec3) { return 0; });
}

MeshData Mesh::quad(Vec2 size) {
    return rectangle({size.x, 0, 0}, {0, size.y, 0}, {0, 0, -1}, Vec2(1));
}

MeshData Mesh::ground(Vec2 size, Vec2 repeats) {
    MeshData data = rectangle({size.x, 0, 0}, {0, 0, size.y}, {0, 1, 0}, repeats);
    data.shadows = {{0, 0}}; // casts no shadow, because there is nothing below the ground
    return data;
}
