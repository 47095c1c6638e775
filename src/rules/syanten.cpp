#include "rules/syanten.h"

#include <algorithm>
#include <bit>

namespace {

constexpr std::uint64_t kOrphans = [] {
    std::uint64_t kinds = 0;
    for (const int kind : kOrphanKinds)
        kinds |= std::uint64_t{1} << kind;
    return kinds;
}();
constexpr std::uint64_t kHonours = std::uint64_t{0x7f} << 27;
// Kinds from which a run can begin: it never leaves its suit.
constexpr std::uint64_t kRunStarts = 0x7f | 0x7f << 9 | 0x7fULL << 18;

int count(std::uint64_t kinds) {
    return std::popcount(kinds);
}

// For each way to hold the ranks of a suit: the most of them that lie three or more apart, and every rank that is part
// of such a choice.
struct Unrelated {
    std::uint8_t most;
    std::uint16_t ranks;
};
constexpr auto kUnrelated = [] {
    constexpr int kTriples[10][3] = {{1, 4, 7}, {1, 4, 8}, {1, 4, 9}, {1, 5, 8}, {1, 5, 9}, {1, 6, 9}, {2, 5, 8}, {2, 5, 9}, {2, 6, 9}, {3, 6, 9}};
    std::array<Unrelated, 512> table{};
    for (unsigned held = 0; held < 512; ++held)
        for (const auto &triple : kTriples) {
            const unsigned ranks = 1u << (triple[0] - 1) | 1u << (triple[1] - 1) | 1u << (triple[2] - 1);
            const auto found = static_cast<std::uint8_t>(std::popcount(held & ranks));
            if (found > table[held].most)
                table[held] = {found, 0};
            if (found == table[held].most)
                table[held].ranks |= static_cast<std::uint16_t>(ranks);
        }
    return table;
}();

// What one copy of each rank in a set of ranks adds to a suit's key.
constexpr auto kKeyOfRanks = [] {
    std::array<int, 512> keys{};
    for (unsigned ranks = 0; ranks < 512; ++ranks)
        for (unsigned rank = 0; rank < 9; ++rank)
            keys[ranks] += ranks >> rank & 1 ? ShapeTable::kPowers[rank] : 0;
    return keys;
}();

} // namespace

void Syanten::init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype) {
    Kinds once = 0, twice = 0, fourTimes = 0;
    int tiles = 0;
    for (const Tile &tile : t)
        if (static_cast<unsigned>(tile.value) < 136) {
            const Kinds kind = Kinds{1} << (static_cast<unsigned>(tile.value) / 4), carried = once & kind, carriedTwice = twice & carried;
            once ^= kind;
            twice ^= carried;
            fourTimes ^= carriedTwice;
            ++tiles;
        }
    bits_ = {once, twice, fourTimes};
    tiles_ = tiles;
    othersKnown_ = 0;
    mj_type_ = mjtype;
    maxHand_ = isTaiwanese(mjtype) ? 17 : 14;
    min_syanten = maxHand_ == 17 ? 10 : 8;
    if (mjtype == MJ_TYPE::TAIWAN) {
        allSeen_ = 0;
        for (int kind = 0; kind < 34; ++kind)
            allSeen_ |= Kinds{sr[kind] == 0} << kind;
    }
}

void Syanten::add(int kind) {
    const Kinds tile = Kinds{1} << kind, carried = bits_[0] & tile, twice = bits_[1] & carried;
    bits_[0] ^= tile;
    bits_[1] ^= carried;
    bits_[2] ^= twice;
    ++tiles_;
    changed_ = kind / 9;
    othersKnown_ &= 1u << changed_; // the suit itself does not stand in its own others
}

void Syanten::remove(int kind) {
    const Kinds tile = Kinds{1} << kind, borrowed = ~bits_[0] & tile, twice = ~bits_[1] & borrowed;
    bits_[0] ^= tile;
    bits_[1] ^= borrowed;
    bits_[2] ^= twice;
    --tiles_;
    changed_ = kind / 9;
    othersKnown_ &= 1u << changed_;
}

int Syanten::copies(int kind) const {
    return static_cast<int>((bits_[0] >> kind & 1) + 2 * (bits_[1] >> kind & 1) + 4 * (bits_[2] >> kind & 1));
}

int Syanten::count(const Rule &rule) {
    min_syanten = maxHand_ == 17 ? 10 : 8;
    if (tiles_ >= maxHand_ - 1) {
        if (mj_type_ == MJ_TYPE::TAIWAN)
            scanNiguniguKokushiBuda();
        else if (maxHand_ == 14)
            scanChiitoiKokushi(rule);
    }
    scanNormal((maxHand_ - tiles_) / 3);
    return min_syanten;
}

inline const ShapeRow &Syanten::row(int suit) const {
    // A fifth copy counts as none: four is the most.
    const Kinds four = bits_[2];
    const auto ranks = [=](Kinds kinds) { return kinds >> 9 * suit & 0x1ff; };
    const int key = kKeyOfRanks[ranks(bits_[0] & ~four)] + 2 * kKeyOfRanks[ranks(bits_[1] & ~four)] + 4 * kKeyOfRanks[ranks(four)];
    return suit == 3 ? table_->honours(key) : table_->suit(key);
}

const ShapeRow &Syanten::others(int suit) {
    if (!(othersKnown_ & 1u << suit)) {
        const int a = (suit + 1) & 3, b = (suit + 2) & 3, c = (suit + 3) & 3;
        others_[suit] = ShapeTable::join(ShapeTable::join(row(a), row(b)), row(c));
        othersKnown_ |= 1u << suit;
    }
    return others_[suit];
}

void Syanten::scanNormal(int init_mentsu) {
    const int sets = std::max(0, (maxHand_ - 2) / 3 - init_mentsu);
    int distance = ShapeTable::missing(row(changed_), others(changed_), sets) - 1;
    // Honours of which all four copies are held wait for nothing; one of them is the tile to be discarded.
    if (const Kinds four = bits_[2] & kHonours; four && distance != -1)
        distance = std::max(distance, ::count(four) - (tiles_ % 3 == 2));
    min_syanten = std::min(min_syanten, distance);
}

void Syanten::scanChiitoiKokushi(const Rule &rule) {
    if (five())
        return;
    const int pairs = ::count(two());
    if (rule.sevenPairs)
        min_syanten = std::min(min_syanten, rule.sevenPairsWithSamePair ? 6 - pairs - ::count(four())
                                                                        : 6 - pairs + std::max(0, 7 - ::count(one())));
    if (mj_type_ >= MJ_TYPE::Korvane && mj_type_ <= MJ_TYPE::JAPAN && mj_type_ != MJ_TYPE::TAIWAN)
        min_syanten = std::min(min_syanten, 13 - ::count(one() & kOrphans) - ((two() & kOrphans) != 0));
}

void Syanten::scanNiguniguKokushiBuda() {
    if (five())
        return;
    const bool triplet = (three() & ~four()) != 0;
    min_syanten = std::min({min_syanten, 8 - triplet - ::count(two()) - ::count(four()), sixteenUnrelated()});
    // Looked at only where it could still be the nearest.
    if (15 - ::count(one() & kOrphans) - 3 < min_syanten)
        min_syanten = std::min(min_syanten, thirteenWithMeld());
}

int Syanten::sixteenUnrelated() const {
    int held = ::count(one() & kHonours);
    bool duplicate = (two() & kHonours) != 0;
    for (int suit = 0; suit < 3; ++suit) {
        const Unrelated &best = kUnrelated[one() >> (9 * suit) & 0x1ff];
        held += best.most;
        duplicate |= (two() >> (9 * suit) & best.ranks) != 0;
    }
    return (duplicate ? 15 : 16) - held;
}

int Syanten::thirteenWithMeld() const {
    constexpr int kNever = 99;
    if (~one() & allSeen_ & kOrphans)
        return kNever;
    // The kinds held at least once, twice and three times after the orphans, and perhaps the pair, are taken out.
    const auto bestGroup = [this](Kinds pairKind) {
        const std::array<Kinds, 6> holds{0, one(), two(), three(), four(), five()};
        std::array<Kinds, 4> left{};
        for (std::size_t n = 1; n < 4; ++n)
            left[n] = (holds[n] & ~kOrphans) | (holds[n + 1] & kOrphans & ~pairKind) | (holds[n + 2 < 6 ? n + 2 : 5] & pairKind);
        const Kinds first = left[1], second = first >> 1, third = first >> 2;
        if (left[3] || (first & second & third & kRunStarts))
            return 2;
        const Kinds adjacent = kRunStarts | kRunStarts << 1;
        return left[2] || (first & second & adjacent) || (first & third & kRunStarts) ? 1 : 0;
    };
    const int held = ::count(one() & kOrphans);
    int best = 0;
    Kinds pairs = two() & kOrphans;
    if (!pairs)
        return 15 - held - bestGroup(0);
    for (; pairs; pairs &= pairs - 1)
        best = std::max(best, bestGroup(pairs & -pairs));
    return 15 - held - 1 - best;
}
