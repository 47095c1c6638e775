// FlatList: one frame's flat pictures, as quads in the order in which they cover each other.
#pragma once

#include "engine/graphics/texture.h"
#include "engine/scene/math.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

struct FlatVertex {
    Vec2 position;       // pixels from the top left of the screen or target
    Vec2 uv;             // 0 to 1 from the top left of the texture
    std::uint32_t color; // Color::packed
};

// Corners in the order top left, top right, bottom right, bottom left.
struct FlatQuad {
    Texture *texture = nullptr; // none stands for plain white
    std::array<FlatVertex, 4> corners;
};

struct FlatBatch {
    Texture *texture = nullptr;
    std::vector<std::uint32_t> indices;
};

// Collects quads and joins them into few batches of one texture each. A quad may be drawn before others that were added
// earlier, but never before one that it covers. Keeps its memory from frame to frame.
class FlatList {
public:
    void clear();
    void add(std::span<const FlatQuad> quads);

    std::span<const FlatVertex> vertices() const { return vertices_; }
    std::span<Texture *const> textures() const { return textures_; } // of each quad, which has four vertices
    std::span<const FlatBatch> batches() const { return {batches_.data(), batchCount_}; }
    // Another one for every content that a list ever had: who has seen it need not look again.
    std::uint64_t version() const { return version_; }

private:
    // The screen in squares; squares that lie kCells apart count as one, which costs a batch at worst.
    static constexpr int kCells = 64, kCellPixels = 32;
    struct Cells {
        int left, top, right, bottom;
    };
    void changed();
    static Cells cellsOf(const FlatQuad &quad);
    FlatBatch &batchFor(Texture *texture, const Cells &cells);

    std::vector<FlatVertex> vertices_;
    std::vector<Texture *> textures_;
    std::vector<FlatBatch> batches_;
    std::size_t batchCount_ = 0;
    std::array<std::uint16_t, kCells * kCells> covered_{}; // the last batch that drew there, counted from 1
    std::uint64_t version_ = 0;
};
