#include "rules/syanten.h"

#include <algorithm>

namespace {

constexpr KindSet kOrphans{kOrphanKinds};
constexpr KindSet kHonours{std::array{27, 28, 29, 30, 31, 32, 33}};
// Kinds that can be the lowest tile of a run, and of two neighbouring tiles.
constexpr KindSet kRunStarts{std::array{0, 1, 2, 3, 4, 5, 6, 9, 10, 11, 12, 13, 14, 15, 18, 19, 20, 21, 22, 23, 24}};
constexpr KindSet kNeighbourStarts{std::array{0, 1, 2, 3, 4, 5, 6, 7, 9, 10, 11, 12, 13, 14, 15, 16, 18, 19, 20, 21, 22, 23, 24, 25}};

constexpr unsigned kFirstHalfBit = 1 << 4, kSecondHalfBit = 1 << 5; // in `validRows_`

// Tiles of one suit are unrelated if their ranks are at least three apart, as no set can contain two of them. For each mask
// of held ranks, this table contains how many of them can be part of such a choice, and the ranks of all choices with that
// many.
struct UnrelatedRanks {
    std::uint8_t maxCount;
    std::uint16_t ranks;
};
constexpr auto kUnrelatedRanks = [] {
    constexpr int kChoices[10][3] = {{1, 4, 7}, {1, 4, 8}, {1, 4, 9}, {1, 5, 8}, {1, 5, 9}, {1, 6, 9}, {2, 5, 8}, {2, 5, 9}, {2, 6, 9}, {3, 6, 9}};
    std::array<UnrelatedRanks, 512> table{};
    for (unsigned held = 0; held < 512; ++held)
        for (const auto &choice : kChoices) {
            const unsigned ranks = 1u << (choice[0] - 1) | 1u << (choice[1] - 1) | 1u << (choice[2] - 1);
            const auto count = static_cast<std::uint8_t>(std::popcount(held & ranks));
            if (count > table[held].maxCount)
                table[held] = {count, 0};
            if (count == table[held].maxCount)
                table[held].ranks |= static_cast<std::uint16_t>(ranks);
        }
    return table;
}();

} // namespace

// Starts counting for another hand. `t` are its tiles without the melds on the table, `sr` how many tiles of each kind the seat
// has not seen. This object counts the useful tiles that a hand still needs to become ready.
void Syanten::init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype) {
    KindCounts held;
    for (const Tile &tile : t)
        if (static_cast<unsigned>(tile.value) < 136) // not a flower or an invalid tile
            held.add(tile.value / 4);
    held_ = held;
    validRows_ = 0; // results for parts of the previous hand
    lastChangedSuit_ = -1;
    mj_type_ = mjtype;
    maxHand_ = isTaiwanese(mjtype) ? 17 : 14;
    if (mjtype == MJ_TYPE::TAIWAN)
        unseen_ = sr; // only a special hand of this variant depends on them
}

void Syanten::add(int kind) {
    if (kind < 0 || kind > 33)
        return;
    held_.add(kind);
    suitChanged(kind / 9);
}

void Syanten::remove(int kind) {
    if (kind < 0 || kind > 33)
        return;
    held_.remove(kind);
    suitChanged(kind / 9);
}

void Syanten::suitChanged(int suit) {
    lastChangedSuit_ = suit;
    // Only the joined rows that do not contain this suit remain valid.
    const unsigned rowWithoutSuit = 1u << suit, otherHalf = suit < 2 ? kSecondHalfBit : kFirstHalfBit;
    validRows_ &= rowWithoutSuit | otherHalf;
}

// Returns how many useful tiles the hand still needs to become ready: 0 is a ready hand, -1 a complete one. Each form of a
// winning hand lowers `min_syanten` if the hand is closer to it.
int Syanten::count(const Rule &rule) {
    min_syanten = maxHand_ == 17 ? 10 : 8; // of the worst possible hand
    if (held_.atLeastFive())               // of a kind, which is impossible
        return min_syanten;
    const int tiles = held_.tileCount();
    const bool hasMelds = tiles < maxHand_ - 1; // on the table, three tiles each; special hands such as seven pairs allow none
    if (!hasMelds) {
        if (mj_type_ == MJ_TYPE::TAIWAN)
            scanNiguniguKokushiBuda(); // the special hands of this variant, such as sixteen unrelated tiles
        else if (maxHand_ == 14)
            scanChiitoiKokushi(rule); // seven pairs and thirteen orphans
    }
    scanNormal((maxHand_ - tiles) / 3);
    return min_syanten;
}

// A row tells how close some tiles are to a winning hand. Returns that of man and sou (0), or of pin and the honours (1).
inline const ShapeRow &Syanten::halfRow(std::size_t half) {
    const unsigned bit = half ? kSecondHalfBit : kFirstHalfBit;
    if (!(validRows_ & bit)) {
        halfRows_[half] = half ? ShapeTable::join(row(2), row(3)) : ShapeTable::join(row(0), row(1));
        validRows_ |= bit;
    }
    return halfRows_[half];
}

// Returns the row of all tiles except those of one suit. While only that suit changes, the row can be used again.
const ShapeRow &Syanten::rowWithout(int suit) {
    ShapeRow &joined = rowsWithout_[suit];
    if (!(validRows_ & 1u << suit)) {
        const int otherSuitOfHalf = suit ^ 1;
        joined = ShapeTable::join(halfRow(suit < 2), row(otherSuitOfHalf));
        validRows_ |= 1u << suit;
    }
    return joined;
}

// Counts the useful tiles that the hand needs to become ready in its ordinary form: one pair, and sets of three tiles, of which
// `init_mentsu` lie on the table. ShapeTable tells how many tiles are missing, if the hand is given to it in two parts.
void Syanten::scanNormal(int init_mentsu) {
    const int sets = std::max(0, (maxHand_ - 2) / 3 - init_mentsu);
    const bool isNewHand = lastChangedSuit_ < 0;
    // After a change, the three other suits are one part, because their result is known from before.
    const int missing = isNewHand ? ShapeTable::missing(halfRow(0), halfRow(1), sets)
                                  : ShapeTable::missing(row(lastChangedSuit_), rowWithout(lastChangedSuit_), sets);
    int tilesToReady = missing - 1; // a ready hand lacks one tile
    // The fourth copy of an honour fits into no set, so a useful tile has to take its place. The hand therefore needs at least as
    // many useful tiles as it has such copies, or one less if it can discard one of them before the next draw.
    if (const KindSet fourHonours = held_.atLeastFour() & kHonours) {
        const bool isBeforeDiscard = held_.tileCount() % 3 == 2;
        tilesToReady = std::max(tilesToReady, fourHonours.size() - isBeforeDiscard);
    }
    min_syanten = std::min(min_syanten, tilesToReady);
}

// Lowers `min_syanten`, the number of useful tiles that the hand needs to become ready, if it is closer to a special hand: seven
// pairs (chiitoi), or thirteen orphans (kokushi), that is, each 1, 9 and honour, and one of them twice.
void Syanten::scanChiitoiKokushi(const Rule &rule) {
    const KindSet held = held_.atLeastOne(), pairs = held_.atLeastTwo();
    if (rule.sevenPairs) {
        // Four tiles of a kind are two pairs in some variants. In the others, the pairs must be of seven different kinds: a hand
        // with fewer kinds needs another tile for each kind that it lacks.
        const int extraPairs = rule.sevenPairsWithSamePair ? held_.atLeastFour().size() : 0;
        const int missingKinds = rule.sevenPairsWithSamePair ? 0 : std::max(0, 7 - held.size());
        min_syanten = std::min(min_syanten, 6 - pairs.size() - extraPairs + missingKinds);
    }
    const bool isPlayable = mj_type_ >= MJ_TYPE::Korvane && mj_type_ <= MJ_TYPE::JAPAN; // some variants are only names so far
    if (isPlayable) {
        const bool hasPair = bool{pairs & kOrphans};
        min_syanten = std::min(min_syanten, 13 - (held & kOrphans).size() - hasPair); // 14 tiles, of which a ready hand lacks one
    }
}

// Lowers `min_syanten`, the number of useful tiles that the hand needs to become ready, if it is closer to a special hand of
// TAIWAN: seven pairs and a triplet (nigunigu), thirteen orphans and a set (kokushi), or sixteen unrelated tiles (buda).
void Syanten::scanNiguniguKokushiBuda() {
    const KindSet four = held_.atLeastFour(); // count as two pairs
    const bool hasTriplet = bool{held_.atLeastThree().without(four)};
    // The triplet is an eighth pair with one more tile.
    const int missingPairs = 8 - held_.atLeastTwo().size() - four.size(), missingTiles = missingPairs + !hasTriplet;
    min_syanten = std::min({min_syanten, missingTiles - 1, sixteenUnrelated()}); // a ready hand lacks one tile
    // thirteenWithMeld() is slow, so it only runs if it could return a lower number. At best, the hand only lacks orphans.
    const int missingOrphans = 13 - (held_.atLeastOne() & kOrphans).size();
    if (missingOrphans - 1 < min_syanten)
        min_syanten = std::min(min_syanten, thirteenWithMeld());
}

// Returns how many useful tiles the hand needs to become ready if it collects sixteen unrelated tiles, one of them twice: all
// seven honours, and in each suit three ranks that are at least three apart, such as 1, 4 and 7.
int Syanten::sixteenUnrelated() const {
    const KindSet held = held_.atLeastOne(), pairs = held_.atLeastTwo();
    int unrelatedTiles = (held & kHonours).size();
    bool hasPair = bool{pairs & kHonours};
    for (int suit = 0; suit < 3; ++suit) {
        // The table contains how many tiles of the suit fit at best, and the ranks of all choices with that many tiles.
        const UnrelatedRanks &best = kUnrelatedRanks[held.ranks(suit)];
        unrelatedTiles += best.maxCount;
        hasPair |= (pairs.ranks(suit) & best.ranks) != 0;
    }
    return 16 - unrelatedTiles - hasPair; // 17 tiles, of which a ready hand lacks one
}

// Returns how many useful tiles the hand needs to become ready if it collects the thirteen orphans (each 1, 9 and honour), one of
// them twice, and any set of three tiles.
int Syanten::thirteenWithMeld() const {
    constexpr int kImpossible = 99;
    // Element n contains the kinds of which the hand holds at least n tiles.
    const std::array<KindSet, 6> atLeast{KindSet(), held_.atLeastOne(), held_.atLeastTwo(), held_.atLeastThree(), held_.atLeastFour(), KindSet()};
    for (const int kind : kOrphanKinds)
        if (unseen_[kind] == 0 && !(atLeast[1] & KindSet(std::array{kind})))
            return kImpossible; // the last copy of a missing orphan is gone
    // Returns how much of the set the hand has: 2 for a complete set, 1 if one tile is missing. The set has to come from the
    // rest of the hand: each orphan kind has one tile less there, and the kind of the pair two.
    const auto setProgress = [&](KindSet pairKind) {
        std::array<KindSet, 4> rest; // like `atLeast`
        for (std::size_t n = 1; n < 4; ++n)
            rest[n] = atLeast[n].without(kOrphans) | (atLeast[n + 1] & kOrphans).without(pairKind) | (atLeast[std::min<std::size_t>(n + 2, 5)] & pairKind);
        const KindSet first = rest[1], second = first.shiftedDown(1), third = first.shiftedDown(2);
        if (rest[3] || first & second & third & kRunStarts)
            return 2;
        return rest[2] || first & second & kNeighbourStarts || first & third & kRunStarts ? 1 : 0;
    };
    const KindSet pairs = atLeast[2] & kOrphans;
    int bestProgress = pairs ? 0 : setProgress({});
    for (KindSet untried = pairs; untried; untried = untried.without(untried.lowest()))
        bestProgress = std::max(bestProgress, setProgress(untried.lowest()));
    const int missingOrphans = 13 - (atLeast[1] & kOrphans).size(), missingForPair = pairs ? 0 : 1;
    const int missingForSet = 2 - bestProgress;                 // at most two, as any spare tile can be the first one of a set
    return missingOrphans + missingForPair + missingForSet - 1; // a ready hand lacks one tile
}
