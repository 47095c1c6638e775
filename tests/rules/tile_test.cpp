#include "rules/tile.h"

#include <gtest/gtest.h>

namespace {

// There are four copies of each kind, so the kind of a tile is its value divided by 4. The eight flowers from 136 on are single tiles.
TEST(Tile, HasAKindSuitAndRank) {
    struct Case {
        int value, type;
        Suit suit;
        int rank;
        const char *text;
    };
    constexpr Case kCases[] = {
        {-1, -1, Suit::Man, 0, "0m"},      {16, 4, Suit::Man, 5, "5m"},      {47, 11, Suit::Sou, 3, "3s"},
        {107, 26, Suit::Pin, 9, "9p"},     {108, 27, Suit::Char, 1, "東"},   {135, 33, Suit::Char, 7, "白"},
        {136, 34, Suit::Flower, 0, "春"},  {143, 41, Suit::Flower, 7, "竹"}, {150, 42, Suit::Joker, 100, ""},
    };
    for (const Case &each : kCases) {
        const Tile tile(each.value);
        EXPECT_EQ(tile.type(), each.type) << each.value;
        EXPECT_EQ(tile.suit(), each.suit) << each.value;
        EXPECT_EQ(tile.rank(), each.rank) << each.value;
        EXPECT_EQ(tile.print(), each.text);
    }
    EXPECT_TRUE(Tile(16).isRed()) << "the first copy of each five is red";
    EXPECT_EQ(Tile(8).rankScore(), 5) << "to a computer player, a 3 is very useful";
    EXPECT_EQ(Tile(108).rankScore(), 0) << "this is an honour";
    EXPECT_EQ(Tile(144), Tile(200)) << "all jokers are equal";
}

TEST(Set, PrintsItsTiles) {
    EXPECT_EQ(Set(Meld::Pon, false, Tile(108), 0, false).print(), "[東東東] "); // a concealed triplet
    EXPECT_EQ(Set(Meld::Chi, true, Tile(44), 3, false).print(), "_3s4s5s_ ");   // an open run from the tile 44 on
    EXPECT_EQ(Set(Meld::Chi, true, Tile(24), 3, false).tile_type(), (std::vector{6, 7, 8}));
}

} // namespace
