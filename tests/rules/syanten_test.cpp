#include "rules/syanten.h"

#include "base/random.h"
#include "tests/rules/reference_syanten.h"

#include <gtest/gtest.h>

namespace {

// Syanten counts how many useful tiles a hand still needs until one more would complete it. The reference is a slow but simple search.
TEST(Syanten, AgreesWithTheReferenceOnRandomHands) {
    SeededRandom random(11);
    for (const MJ_TYPE type : kVariants) {
        const Rule rule(type);
        const int maxTiles = isTaiwanese(type) ? 17 : 14;
        for (int round = 0; round < 1500; ++round) {
            // Hands of one or two suits can be divided into groups in more ways than hands of all tiles.
            const int kinds = round % 3 == 0 ? 9 : round % 3 == 1 ? 18 : 34;
            const int firstKind = kinds == 9 ? 9 * random.range(0, 3) : 0;
            std::vector<int> wall;
            for (int tile = firstKind * 4; tile < (firstKind + kinds) * 4; ++tile)
                wall.push_back(tile);
            std::vector<Tile> hand;
            std::array<int, 34> unseen;
            unseen.fill(random.range(0, 3) ? 2 : 0); // copies of each kind that could still be drawn
            for (int tiles = maxTiles - 3 * random.range(0, 3) - random.range(0, 2); tiles > 0; --tiles) {
                const auto drawn = wall.begin() + random.range(0, static_cast<int>(wall.size()));
                hand.emplace_back(*drawn);
                wall.erase(drawn);
            }
            Syanten counter;
            counter.init(hand, unseen, type);
            std::string text;
            for (const Tile &tile : hand)
                text += tile.print();
            ASSERT_EQ(counter.count(rule), ReferenceSyanten::count(hand, unseen, rule)) << text << " variant " << static_cast<int>(type);
            // After the exchange of a tile, the result must be the same as for a new hand.
            const int removed = hand.back().type(), added = Tile(wall[random.range(0, static_cast<int>(wall.size()))]).type();
            counter.remove(removed);
            counter.add(added);
            hand.back() = Tile(added * 4);
            ASSERT_EQ(counter.count(rule), ReferenceSyanten::count(hand, unseen, rule)) << text << " with kind " << added << " instead of " << removed;
        }
    }
}

} // namespace
