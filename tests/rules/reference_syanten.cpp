#include "tests/rules/reference_syanten.h"

#include <algorithm>
#include <numeric>

namespace {

// All choices of three ranks that are at least three apart, so that no set can contain two of them.
constexpr int kUnrelated[10][3] = {{1, 4, 7}, {1, 4, 8}, {1, 4, 9}, {1, 5, 8}, {1, 5, 9},
                                   {1, 6, 9}, {2, 5, 8}, {2, 5, 9}, {2, 6, 9}, {3, 6, 9}};
constexpr unsigned kHonoursBit = 1u << 27;

// Returns how many orphan kinds have at least `minCopies` tiles.
int countOrphans(const std::array<int, 34> &copies, int minCopies) {
    return static_cast<int>(std::count_if(std::begin(kOrphanKinds), std::end(kOrphanKinds),
                                          [&](int kind) { return copies[kind] >= minCopies; }));
}

int countPairs(const std::array<int, 34> &copies) {
    return std::accumulate(copies.begin(), copies.end(), 0, [](int sum, int count) { return sum + count / 2; });
}

} // namespace

// Returns how many useful tiles the hand needs to become ready, or -1 if it is complete: the smallest number for all forms of a winning hand.
// For every three tiles that are missing, the seat has a meld on the table. Then only ordinary hands (sets and a pair) are possible.
int ReferenceSyanten::count(const std::vector<Tile> &hand, const std::array<int, 34> &unseen, const Rule &rule) {
    ReferenceSyanten counter;
    counter.init(hand, unseen, rule.mj_type);
    const int tiles = counter.count34();
    if (tiles >= counter.maxHand_ - 1) {
        if (rule.mj_type == MJ_TYPE::TAIWAN)
            counter.scanNiguniguKokushiBuda();
        else if (counter.maxHand_ == 14)
            counter.scanChiitoiKokushi(rule);
    }
    counter.removeJihai(tiles);
    counter.scanNormal((counter.maxHand_ - tiles) / 3);
    return counter.min_syanten;
}

void ReferenceSyanten::init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype) {
    *this = {};
    mj_type_ = mjtype;
    unseen_ = sr;
    if (isTaiwanese(mjtype)) {
        maxHand_ = 17;
        min_syanten = 10;
    }
    for (const Tile &tile : t)
        if (const int kind = tile.type(); kind >= 0 && kind < 34)
            ++copies_[kind];
}

int ReferenceSyanten::count34() const { return std::accumulate(copies_.begin(), copies_.end(), 0); }

// Lowers the result if the hand is closer to seven pairs or to thirteen orphans: one tile of each terminal and honour, and another one of
// them.
void ReferenceSyanten::scanChiitoiKokushi(const Rule &rule) {
    if (std::ranges::any_of(copies_, [](int count) { return count > 4; }))
        return;
    if (rule.sevenPairs) {
        const auto kinds = static_cast<int>(std::ranges::count_if(copies_, [](int count) { return count >= 1; }));
        const auto pairs = static_cast<int>(std::ranges::count_if(copies_, [](int count) { return count >= 2; }));
        const int needed = rule.sevenPairsWithSamePair ? 6 - countPairs(copies_) : 6 - pairs + std::max(0, 7 - kinds);
        min_syanten = std::min(min_syanten, needed);
    }
    if (mj_type_ >= MJ_TYPE::Korvane && mj_type_ <= MJ_TYPE::JAPAN && mj_type_ != MJ_TYPE::TAIWAN)
        min_syanten = std::min(min_syanten, 13 - countOrphans(copies_, 1) - (countOrphans(copies_, 2) > 0));
}

// Lowers the result if the hand is closer to a special form of the variant TAIWAN: seven pairs and a triplet, thirteen orphans and a set,
// or sixteen unrelated tiles and a pair.
void ReferenceSyanten::scanNiguniguKokushiBuda() {
    if (std::ranges::any_of(copies_, [](int count) { return count > 4; }))
        return;
    const bool hasTriplet = std::ranges::find(copies_, 3) != copies_.end();
    min_syanten = std::min({min_syanten, 8 - hasTriplet - countPairs(copies_), thirteenWithMeld(), sixteenUnrelated()});
}

// Returns how far the hand is from thirteen orphans (one tile of each terminal and honour, and another one of them) and a set.
int ReferenceSyanten::thirteenWithMeld() {
    constexpr int kImpossible = 99;
    const int orphans = countOrphans(copies_, 1);
    const bool hasPair = countOrphans(copies_, 2) > 0;
    for (const int kind : kOrphanKinds)
        if (copies_[kind] == 0 && unseen_[kind] == 0)
            return kImpossible;

    // Takes out one tile of each orphan kind, and one more for the pair. The rest can contain the set.
    const std::array<int, 34> original = copies_;
    for (const int kind : kOrphanKinds)
        copies_[kind] -= copies_[kind] > 0;
    int best = 0;
    if (!hasPair)
        best = bestGroupProgress();
    else
        for (const int kind : kOrphanKinds)
            if (copies_[kind] > 0) {
                --copies_[kind];
                best = std::max(best, bestGroupProgress());
                ++copies_[kind];
            }
    copies_ = original;
    return 15 - orphans - hasPair - best;
}

// Returns 2 if the remaining tiles contain a set, 1 if they contain a set that lacks one tile, and otherwise 0.
int ReferenceSyanten::bestGroupProgress() const {
    int best = 0;
    for (int k = 0; k < 34; ++k) {
        const int second = k < 27 ? copiesAbove(k, 1) : 0, third = k < 27 ? copiesAbove(k, 2) : 0;
        if (copies_[k] >= 3 || (copies_[k] && second && third))
            return 2;
        if (copies_[k] == 2 || (copies_[k] && (second || third)))
            best = 1;
    }
    return best;
}

// Returns how far the hand is from one tile of each honour, three tiles of each suit that cannot be part of the same run, and a pair.
int ReferenceSyanten::sixteenUnrelated() const {
    int unrelatedTiles = 0;
    bool hasPair = false;
    for (int suit = 0; suit < 3; ++suit) {
        const int *ofSuit = &copies_[suit * 9];
        int best = 0;
        bool bestHasPair = false;
        for (const auto &ranks : kUnrelated) {
            const auto count = static_cast<int>(std::ranges::count_if(ranks, [&](int rank) { return ofSuit[rank - 1] >= 1; }));
            const bool isPair = std::ranges::any_of(ranks, [&](int rank) { return ofSuit[rank - 1] >= 2; });
            if (count > best || (count == best && isPair)) {
                best = count;
                bestHasPair = isPair;
            }
        }
        unrelatedTiles += best;
        hasPair |= bestHasPair;
    }
    for (int kind = 27; kind < 34; ++kind) {
        unrelatedTiles += copies_[kind] >= 1;
        hasPair |= copies_[kind] >= 2;
    }
    return (hasPair ? 15 : 16) - unrelatedTiles;
}

// Counts the sets and pairs of the honours (winds and dragons), which cannot form runs. `nc` is the number of tiles in the hand.
void ReferenceSyanten::removeJihai(int nc) {
    unsigned singles = 0, complete = 0;
    for (int kind = 27; kind < 34; ++kind) {
        const unsigned bit = 1u << (kind - 27);
        pairs_ += copies_[kind] == 2;
        sets_ += copies_[kind] == 3 || copies_[kind] == 4;
        if (copies_[kind] == 4) {
            ++completeHonourKinds_;
            complete |= bit;
        }
        if (copies_[kind] == 1 || copies_[kind] == 4)
            singles |= bit;
    }
    if (nc % 3 == 2 && completeHonourKinds_ > 0)
        --completeHonourKinds_;
    if (singles) {
        singleKinds_ |= kHonoursBit;
        if (singles == complete)
            completeKinds_ |= kHonoursBit;
    }
}

void ReferenceSyanten::scanNormal(int init_mentsu) {
    for (int kind = 0; kind < 27; ++kind)
        if (copies_[kind] == 4)
            completeKinds_ |= 1u << kind;
    sets_ += init_mentsu;
    search(0);
}

// Tries all ways to divide the tiles from `kind` on into groups. Kinds 0 to 26 are the three suits.
void ReferenceSyanten::search(int kind) {
    if (min_syanten == -1)
        return;
    while (kind < 27 && copies_[kind] == 0)
        ++kind;
    if (kind == 27)
        return updateResult();
    switch (copies_[kind]) {
    case 1: return searchSingle(kind);
    case 2: return searchPair(kind);
    case 3: return searchTriplet(kind);
    case 4: return searchFour(kind);
    default: return; // five tiles of a kind: such a hand does not exist
    }
}

// Takes a group whose lowest tile is `kind` out of the hand, calls `continueSearch`, and puts the tiles back.
template <class Search>
void ReferenceSyanten::withGroup(Group group, int kind, Search continueSearch) {
    constexpr int kTilesOfGroup[][3] = {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {1, 1, 1}, {1, 1, 0}, {1, 0, 1}};
    const auto &tiles = kTilesOfGroup[static_cast<int>(group)];
    const ReferenceSyanten before = *this;
    switch (group) {
    case Group::Single: singleKinds_ |= 1u << kind; break;
    case Group::Pair: ++pairs_; break;
    case Group::Triplet: case Group::Run: ++sets_; break;
    case Group::Adjacent: case Group::Gapped: ++partialSets_; break;
    }
    for (int i = 0; i < 3; ++i)
        if (tiles[i])
            copies_[kind + i] -= tiles[i];
    continueSearch();
    const int result = min_syanten;
    *this = before;
    min_syanten = result;
}

void ReferenceSyanten::withGroup(Group group, int kind, int nextKind) {
    withGroup(group, kind, [this, nextKind] { search(nextKind); });
}

void ReferenceSyanten::searchSingle(int kind) {
    // No other group could use these tiles better than the run.
    if (kind % 9 <= 5 && copiesAbove(kind, 1) == 1 && copiesAbove(kind, 2) >= 1 && copiesAbove(kind, 3) != 4)
        return withGroup(Group::Run, kind, kind + 2);
    withGroup(Group::Single, kind, kind + 1);
    if (copiesAbove(kind, 2)) {
        if (copiesAbove(kind, 1))
            withGroup(Group::Run, kind, kind + 1);
        withGroup(Group::Gapped, kind, kind + 1);
    }
    if (copiesAbove(kind, 1))
        withGroup(Group::Adjacent, kind, kind + 1);
}

void ReferenceSyanten::searchPair(int kind) {
    withGroup(Group::Pair, kind, kind + 1);
    if (copiesAbove(kind, 1) && copiesAbove(kind, 2))
        withGroup(Group::Run, kind, kind);
}

// Tries the groups that three tiles of a kind can belong to: a triplet, a pair and part of a run, or two runs.
void ReferenceSyanten::searchTriplet(int kind) {
    withGroup(Group::Triplet, kind, kind + 1);
    withGroup(Group::Pair, kind, [this, kind] {
        if (copiesAbove(kind, 1) && copiesAbove(kind, 2))
            return withGroup(Group::Run, kind, kind + 1);
        if (copiesAbove(kind, 2))
            withGroup(Group::Gapped, kind, kind + 1);
        if (copiesAbove(kind, 1))
            withGroup(Group::Adjacent, kind, kind + 1);
    });
    if (copiesAbove(kind, 1) >= 2 && copiesAbove(kind, 2) >= 2)
        withGroup(Group::Run, kind, [this, kind] { withGroup(Group::Run, kind, kind); });
}

// Tries the groups that four tiles of a kind can belong to: a triplet or a pair, and others with the remaining tiles.
void ReferenceSyanten::searchFour(int kind) {
    withGroup(Group::Triplet, kind, [this, kind] {
        if (copiesAbove(kind, 2)) {
            if (copiesAbove(kind, 1))
                withGroup(Group::Run, kind, kind + 1);
            withGroup(Group::Gapped, kind, kind + 1);
        }
        if (copiesAbove(kind, 1))
            withGroup(Group::Adjacent, kind, kind + 1);
        withGroup(Group::Single, kind, kind + 1);
    });
    withGroup(Group::Pair, kind, [this, kind] {
        if (copiesAbove(kind, 2)) {
            if (copiesAbove(kind, 1))
                withGroup(Group::Run, kind, kind);
            withGroup(Group::Gapped, kind, kind + 1);
        }
        if (copiesAbove(kind, 1))
            withGroup(Group::Adjacent, kind, kind + 1);
    });
}

// Calculates the result for the groups that were found. Each missing set needs two tiles, less one for each partial set and pair.
void ReferenceSyanten::updateResult() {
    const int maxSets = maxHand_ == 17 ? 5 : 4;
    int result = 2 * maxSets - 2 * sets_ - partialSets_ - pairs_;
    const int groups = sets_ + partialSets_ + std::max(0, pairs_ - 1);
    // The hand has no pair yet, and none of its single tiles can become one because the hand holds all four copies.
    if (pairs_ == 0 && completeKinds_ && singleKinds_ && (singleKinds_ & ~completeKinds_) == 0)
        ++result;
    result += std::max(0, groups - maxSets); // further groups do not help
    if (result != -1)
        result = std::max(result, completeHonourKinds_);
    min_syanten = std::min(min_syanten, result);
}
