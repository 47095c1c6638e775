// HandGen: a row of solid tiles near the discards: what the player's hand would wait for. It stands on a layer of its own.
#pragma once

#include "engine/scene/share.h"
#include "table/view/tile_set.h"

#include <array>
#include <vector>

class HandGen : public Component {
public:
    static constexpr std::size_t kSlots = 17;
    static inline const SceneInstance<HandGen> share;

    // Replaces the row. What does not fit is left out.
    void gen(const std::vector<Tile> &input, const TileStyle &style = {});
    void clear();

private:
    std::array<Ref<SceneObject>, kSlots> gTile;
};
