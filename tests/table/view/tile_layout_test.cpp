#include "table/view/tile_layout.h"

#include <gtest/gtest.h>

namespace {

Set meldOf(Meld type, int from, bool added) {
    Set meld(type, from != 0, Tile(0), from, added);
    for (int value = 0; value < (type == Meld::Kan ? 4 : 3); ++value)
        meld.index.push_back(value);
    return meld;
}

// Returns half of the space that a lying tile takes. Tiles are a little smaller than the distance between their positions.
Vec3 halfSize(const MeldTile &tile) {
    constexpr float kWide = 0.0146f, kLong = 0.0196f, kHigh = 0.0118f;
    return tile.sideways ? Vec3(kLong, kHigh, kWide) : Vec3(kWide, kHigh, kLong);
}

} // namespace

// The tiles may lie beside or on each other, whichever seat a tile was claimed from.
TEST(TileLayout, TilesOfMeldsDoNotOverlap) {
    for (const MJ_TYPE variant : kVariants) {
        TileLayout layout;
        layout.set(variant, isTaiwanese(variant) ? 17 : 14);
        for (int from = 0; from <= 3; ++from)
            for (const bool added : {false, true}) {
                if (added && from == 0)
                    continue;
                const Set neighbour = meldOf(from == 0 ? Meld::Kan : Meld::Pon, from, false);
                const std::vector<Set> row{neighbour, meldOf(Meld::Kan, from, added), neighbour};
                const std::vector<MeldTile> tiles = layout.melds(row, 0, /*isRoundOver=*/false, /*isHuman=*/true);
                for (std::size_t a = 0; a < tiles.size(); ++a)
                    for (std::size_t b = a + 1; b < tiles.size(); ++b) {
                        const Vec3 distance = glm::abs(tiles[a].position - tiles[b].position), minDistance = halfSize(tiles[a]) + halfSize(tiles[b]);
                        EXPECT_TRUE(distance.x >= minDistance.x || distance.y >= minDistance.y || distance.z >= minDistance.z)
                            << enumName(variant) << (added ? ", added kan" : "") << " from " << from << ": tiles " << a << " and " << b;
                    }
            }
    }
}
