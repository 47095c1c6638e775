#include "rules/deck.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

namespace {

std::vector<std::int32_t> wall(MJ_TYPE type, int seed) {
    Rule rule;
    Deck deck(rule);
    deck.setDeckType(type);
    deck.shuffle(seed);
    return deck.tiles;
}

// All devices have to shuffle the same wall from a seed. Each line of the file is a seed, the number of tiles, and the tiles in their order.
TEST(Deck, ShufflesLikeTheReferenceWalls) {
    std::ifstream lines(TEST_DATA "walls.txt");
    int walls = 0;
    for (std::string line; std::getline(lines, line);) {
        if (line.empty() || line[0] == '#')
            continue;
        std::istringstream numbers(line);
        int seed, size;
        numbers >> seed >> size;
        std::vector<std::int32_t> expected;
        for (int tile; numbers >> tile;)
            expected.push_back(tile);
        EXPECT_EQ(wall(size == 144 ? MJ_TYPE::CANTON : MJ_TYPE::Korvane, seed), expected) << seed << " " << size;
        ++walls;
    }
    EXPECT_GT(walls, 5);
}

// Calculations with such seeds exceed 32 bits and have to wrap around in the same way on all devices. The expected tiles were dealt by other devices.
TEST(Deck, ShufflesWithSeedsThatOverflow) {
    const auto firstTiles = [](const std::vector<std::int32_t> &tiles) { return std::vector(tiles.begin(), tiles.begin() + 8); };
    EXPECT_EQ(firstTiles(wall(MJ_TYPE::Korvane, 1443614982)), (std::vector{36, 22, 7, 129, 41, 2, 47, 81}));
    EXPECT_EQ(firstTiles(wall(MJ_TYPE::CANTON, 1443614982)), (std::vector{38, 24, 8, 137, 43, 3, 50, 85}));
    EXPECT_EQ(wall(MJ_TYPE::TW16, INT32_MIN), wall(MJ_TYPE::TW16, INT32_MAX));
}

// tileRemain() counts the draws until the round ends. In TW16, that is before the last 16 of 144 tiles. A wall that is loaded from a text can be shorter.
TEST(Deck, ReturnsNoTileWhenTheWallIsEmpty) {
    Rule rule;
    Deck deck(rule);
    deck.setDeckType(MJ_TYPE::TW16);
    EXPECT_EQ(deck.tileRemain(), 144 - 16);
    deck.importByte("5,x,0,143");
    EXPECT_EQ(deck.export_(), "5#0#143#") << "the x should be skipped";
    deck.import("5#0#143#");
    EXPECT_EQ(deck.getTile(false).value, 5);
    EXPECT_EQ(deck.getTile(false).value, 0);
    EXPECT_EQ(deck.getTile(false).value, 143);
    const int remainBefore = deck.tileRemain();
    EXPECT_EQ(deck.getTile(false).value, -1) << "this is no tile";
    EXPECT_EQ(deck.tileRemain(), remainBefore) << "and should not count as a draw";
}

} // namespace
