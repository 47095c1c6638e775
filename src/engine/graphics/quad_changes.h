// QuadChanges: compares the quads of each frame with those of the previous frame, to find what has to be redrawn.
#pragma once

#include "engine/graphics/pixel_rect.h"
#include "engine/graphics/quad_list.h"

#include <array>
#include <cstdint>
#include <limits>
#include <vector>

class QuadChanges {
public:
    // Returns where the screen differs from the list of the previous call, and remembers this list. Only the first `quadCount` quads
    // are compared.
    DirtyRects update(const QuadList &list, int screenHeight, std::size_t quadCount = std::numeric_limits<std::size_t>::max());
    // Forgets the previous list, so that all quads of the next one count as changed.
    void reset() { *this = {}; }

private:
    struct Quad {
        std::array<QuadVertex, 4> corners;
        std::uint32_t textureVersion; // 0: plain white
    };
    bool updateVersions(const QuadList &list);

    std::vector<Quad> previous_, current_;
    std::vector<std::uint32_t> textureVersions_; // of the previous list's batches
    std::uint64_t listVersion_ = 0;
};
