// How the computer player chooses its discard: by its plan for the hand or, without a plan, so that as many unseen tiles as
// possible improve the hand. All numbers in the scores are empirical weights.
#include "rules/player.h"

#include <algorithm>
#include <cstdint>

namespace {

// Finds the first candidate with the highest score. Ignores candidates with a negative score.
struct Best {
    int index = -1, score = -1;
    void consider(int candidate, int candidateScore) {
        if (candidateScore > score) {
            score = candidateScore;
            index = candidate;
        }
    }
};

} // namespace

void Player::countSuits() {
    tileCount.fill(0);
    const auto add = [this](Tile tile, int count) {
        if (const int kind = tile.type(); kind >= 0 && kind < 34)
            tileCount[kind / 9] += count;
    };
    for (const Tile &tile : hand)
        add(tile, 1);
    for (const Set &meld : shown)
        add(meld.start, 3);
}

int Player::aiprepare() {
    countSuits();
    const int tilesToReady = calcSyanten(-1);
    if (maxHand != 14)
        return tilesToReady;
    const auto orphanKinds = std::ranges::count_if(kOrphanKinds, [this](int kind) { return exists(kind, false) > 0; });
    aiPlan = orphanKinds >= 10 ? PLAN::Thirteen : PLAN::UNKNOWN;
    const bool canWinWithoutPlan = tilesToReady <= 0 && shown.empty() && fanNeed < 2;
    if (aiPlan == PLAN::Thirteen || canWinWithoutPlan)
        return tilesToReady;
    aiPlan = oneSuitPlan(tilesToReady);
    if (aiPlan == PLAN::UNKNOWN && shouldCollectTriplets())
        aiPlan = PLAN::Toitoi;
    return tilesToReady;
}

// Returns the plan for the suit that the hand should collect, besides honours, or UNKNOWN if no suit has enough tiles.
PLAN Player::oneSuitPlan(int tilesToReady) const {
    // A win that needs several fan needs a plan in any case.
    const int minTiles = fanNeed >= 2 ? 0 : tilesToReady == 1 ? 11 : 9;
    Best best;
    for (int suit = 0; suit < 3; ++suit) {
        if (tileCount[suit] + tileCount[3] < minTiles)
            continue;
        std::vector<Tile> tilesOfSuit;
        std::ranges::copy_if(hand, std::back_inserter(tilesOfSuit), [=](const Tile &tile) { return tile.type() / 9 == suit; });
        int score = 10000 * tileCount[suit];
        for (const Tile &tile : tilesOfSuit)
            score += 100 * tileScore(tile, tilesOfSuit);
        // A meld of another suit rules the plan out: the score becomes negative.
        for (int otherSuit = 0; otherSuit < 3; ++otherSuit)
            if (otherSuit != suit && std::ranges::any_of(shown, [=](const Set &meld) { return meld.start.type() / 9 == otherSuit; }))
                score -= 1'000'000;
        best.consider(suit, score);
    }
    return best.index < 0 ? PLAN::UNKNOWN : static_cast<PLAN>(best.index + 1);
}

bool Player::shouldCollectTriplets() const {
    int shownTriplets = 0;
    for (const Set &meld : shown) {
        if (meld.type == Meld::Chi)
            return false;
        shownTriplets += meld.type == Meld::Pon || meld.type == Meld::Kan;
    }
    int concealedTriplets = 0, pairs = 0;
    int extraValue = 0; // of other patterns that these triplets could score
    std::array<bool, 34> isCollectable{};
    for (int kind = 0; kind < 34; ++kind) {
        const int copies = exists(kind, false);
        if (copies < 2 || (copies == 2 && sea_type_remain[kind] <= 0))
            continue;
        isCollectable[kind] = true;
        ++(copies == 2 ? pairs : concealedTriplets);
        if (kind >= 27)
            extraValue += tileScore(Tile(kind * 4), hand) / 5;
    }
    for (int kind = 0; mj_type != MJ_TYPE::CANTON && kind < 27; ++kind) {
        const bool areThreeInARow = kind % 9 < 7 && isCollectable[kind] && isCollectable[kind + 1] && isCollectable[kind + 2];
        const bool areInAllSuits = kind < 9 && isCollectable[kind] && isCollectable[kind + 9] && isCollectable[kind + 18];
        extraValue += (areThreeInARow ? 20 : 0) + (areInAllSuits ? 24 : 0);
    }
    const int triplets = shownTriplets + concealedTriplets;
    if (triplets == 0)
        return pairs >= 4 && extraValue > 0;
    return triplets + shownTriplets + pairs >= 5; // shown triplets count twice
}

int Player::aiSelect(bool onlyUnlocked) {
    if (isStun) // the handicap in favour of the human
        return context->random().range(0, size());
    if (fixdiscard || reached)
        return size() - 1;
    if (oldAI && !onlyUnlocked)
        return aiSelectFromKRV();
    int unusedScore = 0;
    if (const int index = expectedIncome(unusedScore); index != -1)
        return index;
    aiprepare();
    if (const int index = discardForPlan(onlyUnlocked); index != -1)
        return index;
    return ai_tenhou_select(unusedScore, onlyUnlocked);
}

// Returns the index of the tile that the plan needs least, or -1 if there is no plan or it needs every tile.
int Player::discardForPlan(bool onlyUnlocked) const {
    if (aiPlan == PLAN::UNKNOWN || aiPlan == PLAN::Thirteen || aiPlan == PLAN::Sixteen)
        return -1;
    for (int i = 0; i < size(); ++i) {
        const int kind = hand[i].type();
        const bool isHonour = kind >= 27 && kind < 34;
        if (isHonour && sea_type_remain[kind] <= 0 && exists(kind, false) == 1 && canDiscard(i, onlyUnlocked))
            return i; // a single honour of which no other copy can come is useless
    }
    Best best;
    if (aiPlan == PLAN::Toitoi) {
        for (int i = 0; i < size(); ++i)
            if (canDiscard(i, onlyUnlocked))
                best.consider(i, discardScoreForTriplets(hand[i]));
        return best.index;
    }
    const int suitOfPlan = static_cast<int>(aiPlan) - 1;
    const bool isPlanComplete = std::max({tileCount[0], tileCount[1], tileCount[2]}) + tileCount[3] >= maxHand;
    if (isPlanComplete)
        return -1;
    // The smaller of the other two suits goes first.
    for (int i = 0; i < size(); ++i)
        if (const int suit = hand[i].type() / 9; suit != suitOfPlan && suit < 3 && canDiscard(i, onlyUnlocked))
            best.consider(i, (maxHand - tileCount[suit]) * 10000 + 100 - tileScore(hand[i], hand));
    return best.index;
}

// Rates a tile as a discard from a hand that collects triplets; higher is better to discard.
int Player::discardScoreForTriplets(Tile tile) const {
    const int kind = tile.type(), copies = exists(kind, false);
    int score = copies == 1 ? 1'000'000 : copies == 2 ? 100'000 - 50'000 * fanTile(tile) : 0;
    score += (4 - sea_type_remain[kind]) * 10000 + 100 - tileScore(tile, hand) - 100 * fanTile(tile);
    if (kind >= 27)
        return score;
    // Triplets of three ranks in a row, and of one rank in all suits, are patterns of their own in some variants.
    const auto holds = [this](int other) { return exists(other, true) >= 1; };
    const int rank = tile.rank();
    if (mj_type == MJ_TYPE::Korvane || mj_type == MJ_TYPE::ZUNGJUNG) {
        score -= rank <= 7 && holds(kind + 1) && holds(kind + 2) ? 1000 : 0;
        score -= rank > 1 && rank < 9 && holds(kind - 1) && holds(kind + 1) ? 1000 : 0;
        score -= rank >= 3 && holds(kind - 1) && holds(kind - 2) ? 1000 : 0;
    }
    const bool scoresSameRankInAllSuits = mj_type == MJ_TYPE::Korvane || mj_type == MJ_TYPE::ZUNGJUNG || mj_type == MJ_TYPE::JAPAN;
    if (scoresSameRankInAllSuits && holds(kind % 9) && holds(kind % 9 + 9) && holds(kind % 9 + 18))
        score -= 1500;
    return score;
}

int Player::ai_tenhou_select(int &ret_score, bool onlyUnlocked) {
    int tilesToReady = calcSyanten(-1); // also prepares `syanten` for the functions below
    ret_score = 0;
    int bestIndex = 0;
    std::array<int, 34> lastIndexOfKind;
    lastIndexOfKind.fill(-1);
    for (int i = 0; i < size(); ++i)
        if (const int kind = hand[i].type(); kind >= 0 && kind < 34 && canDiscard(i, onlyUnlocked))
            lastIndexOfKind[kind] = i;
    // If the best discard is locked, every other discard sets the hand back, and no draw would improve on the hand as it is
    // now. Improvements are then measured against the best hand that the seat can keep.
    if (onlyUnlocked)
        tilesToReady = bestTilesToReady(lastIndexOfKind, bestIndex);
    for (int kind = 0; kind < 34; ++kind) {
        if (lastIndexOfKind[kind] < 0)
            continue;
        const int improvingTiles = countImprovingTiles(kind, tilesToReady);
        if (improvingTiles == 0)
            continue;
        const int score = 10000 * improvingTiles + discardScore(kind);
        if (score > ret_score) {
            ret_score = score;
            bestIndex = lastIndexOfKind[kind];
        }
    }
    return bestIndex;
}

// Returns the smallest number of tiles to ready that a discard can leave, and the index of that discard. `indexOfKind` is
// -1 for kinds that cannot be discarded. `syanten` must contain the hand.
int Player::bestTilesToReady(const std::array<int, 34> &indexOfKind, int &bestIndex) {
    int best = INT32_MAX;
    for (int kind = 0; kind < 34; ++kind) {
        if (indexOfKind[kind] < 0)
            continue;
        syanten.remove(kind);
        if (const int tilesToReady = syanten.count(*rule); tilesToReady < best) {
            best = tilesToReady;
            bestIndex = indexOfKind[kind];
        }
        syanten.add(kind);
    }
    return best;
}

// Returns how many unseen tiles would bring the hand below `tilesToReady` after the discard of one tile. If `tilesToReady` is
// 0, the hand is ready but its wins would score nothing, so all unseen tiles of other kinds count. `syanten` must contain the
// hand.
int Player::countImprovingTiles(int discardedKind, int tilesToReady) {
    int count = 0;
    syanten.remove(discardedKind);
    for (int drawn = 0; drawn < 34; ++drawn) {
        if (drawn == discardedKind || sea_type_remain[drawn] <= 0)
            continue;
        bool improves = tilesToReady == 0;
        if (!improves) {
            syanten.add(drawn);
            improves = syanten.count(*rule) < tilesToReady;
            syanten.remove(drawn);
        }
        count += improves ? sea_type_remain[drawn] : 0;
    }
    syanten.add(discardedKind);
    return count;
}

// Rates a tile as a discard; higher is better to discard. This mostly decides between discards after which equally many tiles
// improve the hand, but can protect winds and dragons even if fewer do.
int Player::discardScore(int kind) const {
    const Tile tile(kind * 4);
    if (kind < 27) {
        const bool hasRedFive = mj_type == MJ_TYPE::JAPAN &&
                                std::ranges::any_of(hand, [=](const Tile &held) { return held.type() == kind && held.isRed(); });
        return 50 - 10 * tile.rankScore() - (hasRedFive ? 50 : 0) + 9 - tileScore(tile, hand) / 10;
    }
    // With this many winds or dragons, the hand should keep them: triplets of all of them are a valuable pattern.
    const bool isWind = kind < 31;
    const bool hasSmallWindPatterns = mj_type == MJ_TYPE::Korvane || mj_type == MJ_TYPE::TAIWAN || mj_type == MJ_TYPE::ZUNGJUNG;
    const int minToKeep = isWind && !hasSmallWindPatterns ? 7 : 5;
    int collected = 0;
    for (int other = isWind ? 27 : 31; other < (isWind ? 31 : 34); ++other)
        collected += std::min(exists(other, true), 2);
    return 900 - 100 * fanTile(tile) - (collected >= minToKeep ? 20000 + (isWind ? 100 : 110) * collected : 0);
}
