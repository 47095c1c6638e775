#include "tests/specimen/specimen_table.h"

#include "engine/scene/scene_class.h"
#include "engine/scene/world.h"

#include <algorithm>
#include <numeric>

SCENE_FIELDS(SpecimenTable, Tiles, Eye)

namespace {

constexpr int kSeatCount = 4, kHandSize = 13, kDiscardCount = 21, kFlowerCount = 2;
static_assert(kSeatCount * (kHandSize + kDiscardCount + kFlowerCount) == TileSet::kCount);

} // namespace

void SpecimenTable::onCreate() {
    Eye->rewind();
    layout_.set(MJ_TYPE::Korvane, kHandSize + 1);
    tiles_.create(*Tiles);
    tiles_.setStyle({"normalTile", "Green"}, false);
}

void SpecimenTable::deal() {
    stopAllTasks();
    for (int tile = 0; tile < TileSet::kCount; ++tile)
        tiles_.hideBelowTable(tile, -2);
    start(dealTiles());
}

// Shuffles the tiles and shows them one after the other: first each seat's hand, then its discards, then its flowers.
Task SpecimenTable::dealTiles() {
    std::vector<int> wall(TileSet::kCount - kSeatCount * kFlowerCount); // without the flowers
    std::iota(wall.begin(), wall.end(), 0);
    for (std::size_t count = wall.size(); count > 1; --count)
        std::swap(wall[count - 1], wall[World::current().random().range(0, static_cast<int>(count))]);
    for (int seat = 0; seat < kSeatCount; ++seat) // the tiles of a hand are sorted
        std::sort(wall.begin() + seat * kHandSize, wall.begin() + (seat + 1) * kHandSize);
    for (int turn = 0; turn < kHandSize + kDiscardCount + kFlowerCount; ++turn) {
        for (int seat = 0; seat < kSeatCount; ++seat) {
            const int index = turn < kHandSize ? seat * kHandSize + turn : turn * kSeatCount + seat;
            const bool isFlower = index >= static_cast<int>(wall.size()); // the flowers are the last tiles of the set
            placeTile(isFlower ? index : wall[index], seat, turn);
        }
        co_await seconds(0.03);
    }
}

// Places a tile where the seat's hand, discards or flowers have space for it, as seen from the first seat, and turns it to its own seat.
void SpecimenTable::placeTile(int tile, int seat, int turn) {
    const int discardIndex = turn - kHandSize, flowerIndex = discardIndex - kDiscardCount;
    Vec3 position;
    const char *animation = "draw";
    if (discardIndex < 0) {
        position = layout_.tileHandPosition(turn, kHandSize);
    } else if (flowerIndex < 0) {
        position = TileLayout::tileDiscardPosition(discardIndex);
        animation = "discard";
    } else {
        position = TileLayout::tileFlowerPosition(flowerIndex, false);
        animation = "idleOpen";
    }
    tiles_.setPos(tile, position);
    tiles_.setRot(tile, kUpright);
    tiles_.tile(tile).rotateAround(Vec3(0), {0, 1, 0}, TileLayout::seatAngle(seat));
    tiles_.play(tile, animation, 1);
}
