#include "rules/syanten.h"

#include "base/random.h"
#include "tests/rules/literal_syanten.h"

#include <gtest/gtest.h>

namespace {

constexpr MJ_TYPE kVariants[] = {MJ_TYPE::Korvane, MJ_TYPE::CANTON, MJ_TYPE::TAIWAN, MJ_TYPE::ZUNGJUNG, MJ_TYPE::JAPAN, MJ_TYPE::TW16};

int literal(const std::vector<Tile> &hand, const std::array<int, 34> &unseen, const Rule &rule) {
    const int most = rule.mj_type == MJ_TYPE::TAIWAN || rule.mj_type == MJ_TYPE::TW16 ? 17 : 14;
    LiteralSyanten counter;
    counter.init(hand, unseen, rule.mj_type);
    const int tiles = counter.count34();
    if (tiles >= most - 1) {
        if (rule.mj_type == MJ_TYPE::TAIWAN)
            counter.scanNiguniguKokushiBuda();
        else if (most == 14)
            counter.scanChiitoiKokushi(rule);
    }
    counter.removeJihai(tiles);
    counter.scanNormal((most - tiles) / 3);
    return counter.min_syanten;
}

TEST(Syanten, AgreesWithThePlainSearch) {
    SeededRandom random(11);
    for (const MJ_TYPE type : kVariants) {
        const Rule rule(type);
        const int most = type == MJ_TYPE::TAIWAN || type == MJ_TYPE::TW16 ? 17 : 14;
        for (int round = 0; round < 1500; ++round) {
            // Now and then from few kinds only, where the shapes are many.
            const int kinds = round % 3 == 0 ? 9 : round % 3 == 1 ? 18 : 34, first = round % 3 == 0 ? 9 * random.range(0, 3) : 0;
            std::vector<int> wall;
            for (int tile = first * 4; tile < (first + kinds) * 4; ++tile)
                wall.push_back(tile);
            std::vector<Tile> hand;
            std::array<int, 34> unseen;
            unseen.fill(random.range(0, 3) ? 2 : 0);
            for (int tiles = most - 3 * random.range(0, 3) - random.range(0, 2); tiles > 0; --tiles) {
                const auto drawn = wall.begin() + random.range(0, static_cast<int>(wall.size()));
                hand.emplace_back(*drawn);
                wall.erase(drawn);
            }
            Syanten counter;
            counter.init(hand, unseen, type);
            std::string text;
            for (const Tile &tile : hand)
                text += tile.print();
            ASSERT_EQ(counter.count(rule), literal(hand, unseen, rule)) << text << " variant " << static_cast<int>(type);
            // One tile exchanged is the same as a new hand.
            const int out = hand.back().type(), in = Tile(wall[static_cast<std::size_t>(random.range(0, static_cast<int>(wall.size())))]).type();
            counter.remove(out);
            counter.add(in);
            hand.back() = Tile(in * 4);
            ASSERT_EQ(counter.count(rule), literal(hand, unseen, rule)) << text << " with " << in << " for " << out;
        }
    }
}

} // namespace
