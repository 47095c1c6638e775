// HandGen: a row of 3D tiles that would complete the player's hand. Only the camera of WaitingTiles shows it.
#pragma once

#include "engine/scene/shared_instance.h"
#include "table/view/tile_set.h"

#include <array>
#include <vector>

class HandGen : public Component {
public:
    static constexpr std::size_t kSlots = 17;
    static inline const SceneInstance<HandGen> share;

    // Replaces the row. Tiles after the first kSlots are left out.
    void gen(const std::vector<Tile> &input, const TileStyle &style = {});
    void clear();

private:
    std::array<Ref<SceneObject>, kSlots> gTile;
};
