#include "table/panels/hand_gen.h"

#include "engine/stage/camera.h"
#include "foundation/core/to_text.h"

#include <algorithm>

SCENE_CLASS(HandGen)

void HandGen::clear() {
    for (Ref<SceneObject> &tile : gTile)
        if (tile)
            tile->destroy();
}

// Shows the tiles that would complete the player's hand, as a row of 3D tiles. It replaces the previous row.
void HandGen::gen(const std::vector<Tile> &input, const TileStyle &style) {
    clear();
    const std::size_t count = std::min(input.size(), kSlots);
    // A row of up to five tiles always starts at the same position. A longer one is centred.
    const float extraTiles = count > 5 ? static_cast<float>(count - 5) : 0;
    Vec3 position{-0.06f - extraTiles * TILEWIDTH / 2, 0, TileLayout::discardStart.z - 0.15f};
    for (std::size_t i = 0; i < count; ++i, position.x += TILEWIDTH) {
        const int kind = input[i].type();
        gTile[i] = &TileModel::createStanding(numberedName("TileWaiting", kind, 3), object(), position, style, kind, layerIndex("TileWaitingLayer"));
    }
}
