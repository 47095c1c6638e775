#include "engine/graphics/quad_changes.h"

#include "engine/graphics/list_changes.h"

#include <cmath>
#include <cstring>
#include <utility>

namespace {

std::uint32_t versionOf(const Texture *texture) {
    return texture ? texture->version() : 0;
}

// Converts to pixels from the bottom left, with a margin of one pixel for rounded edges.
PixelRect pixelBounds(const std::array<QuadVertex, 4> &corners, int screenHeight) {
    Vec2 low = corners[0].position, high = low;
    for (const QuadVertex &corner : corners) {
        low = glm::min(low, corner.position);
        high = glm::max(high, corner.position);
    }
    const auto pixel = [](float position) { return static_cast<int>(std::floor(std::clamp(position, -1e6f, 1e6f))); };
    return {pixel(low.x) - 1, screenHeight - pixel(high.y) - 2, pixel(high.x) + 2, screenHeight - pixel(low.y) + 1};
}

} // namespace

// Remembers the versions of the list and its textures. Returns whether any of them differs from the previous ones.
bool QuadChanges::updateVersions(const QuadList &list) {
    const std::span<const QuadBatch> batches = list.batches();
    bool hasChanged = list.version() != listVersion_ || textureVersions_.size() != batches.size();
    listVersion_ = list.version();
    textureVersions_.resize(batches.size());
    for (std::size_t i = 0; i < batches.size(); ++i) {
        const std::uint32_t version = versionOf(batches[i].texture);
        hasChanged |= textureVersions_[i] != version;
        textureVersions_[i] = version;
    }
    return hasChanged;
}

// Returns the parts of the screen where the 2D pictures differ from those of the previous frame.
DirtyRects QuadChanges::update(const QuadList &list, int screenHeight, std::size_t quadCount) {
    if (!updateVersions(list)) // neither the list nor one of its textures has changed
        return {};
    current_.clear();
    const std::span<const QuadVertex> vertices = list.vertices();
    for (std::size_t i = 0; i < std::min(list.quadTextures().size(), quadCount); ++i) {
        Quad &quad = current_.emplace_back();
        std::copy_n(vertices.begin() + static_cast<std::ptrdiff_t>(i * 4), 4, quad.corners.begin());
        quad.textureVersion = versionOf(list.quadTextures()[i]);
    }
    DirtyRects dirty;
    static_assert(sizeof(Quad) == 84); // no padding, so that memcmp can compare two quads
    const auto isSame = [](const Quad &a, const Quad &b) { return std::memcmp(&a, &b, sizeof(Quad)) == 0; };
    const auto markDirty = [&](const Quad &quad) { dirty.add(pixelBounds(quad.corners, screenHeight)); };
    const auto ignoreUnchanged = [](const Quad &, const Quad &) {};
    compareLists<Quad>(previous_, current_, isSame, ignoreUnchanged, markDirty, markDirty); // removed and added quads
    std::swap(previous_, current_);
    return dirty;
}
