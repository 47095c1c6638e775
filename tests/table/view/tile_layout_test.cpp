#include "table/view/tile_layout.h"

#include <gtest/gtest.h>

namespace {

Set meldOf(Meld type, int from, bool added) {
    Set meld(type, from != 0, Tile(0), from, added);
    for (int value = 0; value < (type == Meld::Kan ? 4 : 3); ++value)
        meld.index.push_back(value);
    return meld;
}

// Half of a tile's width, depth and height as it lies, a little less than its place.
Vec3 halfSize(const MeldTile &tile) {
    constexpr float kWide = 0.0146f, kLong = 0.0196f, kHigh = 0.0118f;
    return tile.sideways ? Vec3(kLong, kHigh, kWide) : Vec3(kWide, kHigh, kLong);
}

} // namespace

// Whatever was claimed from whom, the tiles of a row lie beside each other or on each other, never in each other.
TEST(TileLayout, MeldsHaveRoom) {
    for (const MJ_TYPE variant : kVariants) {
        TileLayout layout;
        layout.set(variant, isTaiwanese(variant) ? 17 : 14);
        for (int from = 0; from <= 3; ++from)
            for (const bool added : {false, true}) {
                if (added && from == 0)
                    continue;
                const Set beside = meldOf(from == 0 ? Meld::Kan : Meld::Pon, from, false);
                const std::vector<Set> row{beside, meldOf(Meld::Kan, from, added), beside};
                const std::vector<MeldTile> tiles = layout.melds(row, 0, false, true);
                for (std::size_t a = 0; a < tiles.size(); ++a)
                    for (std::size_t b = a + 1; b < tiles.size(); ++b) {
                        const Vec3 apart = glm::abs(tiles[a].position - tiles[b].position), needed = halfSize(tiles[a]) + halfSize(tiles[b]);
                        EXPECT_TRUE(apart.x >= needed.x || apart.y >= needed.y || apart.z >= needed.z)
                            << enumName(variant) << (added ? ", added kan" : "") << " from " << from << ": tiles " << a << " and " << b;
                    }
            }
    }
}
