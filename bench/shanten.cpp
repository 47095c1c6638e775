// Measures the shanten counter and, with a number of hands given, proves it equal to the plain search on so many random
// hands of every variant:
//
//     bench_shanten [HANDS]
#include "base/random.h"
#include "rules/syanten.h"
#include "tests/rules/literal_syanten.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <numeric>

namespace {

struct Dealt {
    std::vector<Tile> hand;
    std::array<int, 34> unseen;
};

int mostTiles(MJ_TYPE type) {
    return type == MJ_TYPE::TAIWAN || type == MJ_TYPE::TW16 ? 17 : 14;
}

Dealt deal(Random &random, int tiles, bool oneSuit) {
    std::array<int, 136> wall;
    std::iota(wall.begin(), wall.end(), 0);
    const int first = oneSuit ? 36 * random.range(0, 3) : 0, last = oneSuit ? first + 36 : 136;
    Dealt dealt;
    dealt.unseen.fill(oneSuit && random.range(0, 2) ? 0 : 3);
    for (int i = 0; i < tiles; ++i) {
        std::swap(wall[static_cast<std::size_t>(first + i)], wall[static_cast<std::size_t>(random.range(first + i, last))]);
        dealt.hand.emplace_back(wall[static_cast<std::size_t>(first + i)]);
    }
    return dealt;
}

int plain(const Dealt &dealt, const Rule &rule) {
    const int most = mostTiles(rule.mj_type);
    LiteralSyanten counter;
    counter.init(dealt.hand, dealt.unseen, rule.mj_type);
    const int tiles = counter.count34();
    if (tiles >= most - 1 && rule.mj_type == MJ_TYPE::TAIWAN)
        counter.scanNiguniguKokushiBuda();
    else if (tiles >= most - 1 && most == 14)
        counter.scanChiitoiKokushi(rule);
    counter.removeJihai(tiles);
    counter.scanNormal((most - tiles) / 3);
    return counter.min_syanten;
}

int fast(const Dealt &dealt, const Rule &rule) {
    static Syanten counter;
    counter.init(dealt.hand, dealt.unseen, rule.mj_type);
    return counter.count(rule);
}

template <class Count>
double millionsPerSecond(const std::vector<Dealt> &hands, const Rule &rule, int rounds, Count count) {
    long sum = 0;
    const auto start = std::chrono::steady_clock::now();
    for (int round = 0; round < rounds; ++round)
        for (const Dealt &dealt : hands)
            sum += count(dealt, rule);
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    return sum == 1 ? 0 : static_cast<double>(hands.size()) * rounds / seconds / 1e6;
}

bool prove(long hands) {
    SeededRandom random(2026);
    for (long i = 0; i < hands; ++i) {
        const Rule rule(static_cast<MJ_TYPE>(i % 6));
        const int tiles = mostTiles(rule.mj_type) - 3 * random.range(0, 3) - random.range(0, 2);
        const Dealt dealt = deal(random, tiles, i % 4 == 0);
        if (fast(dealt, rule) == plain(dealt, rule))
            continue;
        std::printf("differs in variant %d:", static_cast<int>(rule.mj_type));
        for (const Tile &tile : dealt.hand)
            std::printf(" %s", tile.print().c_str());
        std::printf("\n");
        return false;
    }
    std::printf("%ld hands are equal\n", hands);
    return true;
}

} // namespace

int main(int count, char **words) {
    const auto start = std::chrono::steady_clock::now();
    ShapeTable::get();
    std::printf("tables made in %.0f ms\n", std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    SeededRandom random(1);
    for (const auto &[type, tiles] : {std::pair(MJ_TYPE::CANTON, 14), std::pair(MJ_TYPE::TW16, 17), std::pair(MJ_TYPE::TAIWAN, 17)}) {
        const Rule rule(type);
        std::vector<Dealt> hands;
        for (int i = 0; i < 5000; ++i) // few enough to stay in the caches, as a table's hands do
            hands.push_back(deal(random, tiles, false));
        const double quick = millionsPerSecond(hands, rule, 400, fast), slow = millionsPerSecond(hands, rule, 20, plain);
        std::printf("variant %d: %.1f million hands a second, the plain search %.2f\n", static_cast<int>(type), quick, slow);
    }
    return count < 2 || prove(std::atol(words[1])) ? 0 : 1;
}
