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

// Counts the seat's tiles by suit: man, sou, pin and honours. A meld on the table counts as three tiles, even if it has four.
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

// Chooses what kind of hand the computer player aims for (`aiPlan`). Only the variants with 14 tiles have such plans. Returns how
// many useful tiles the hand still needs to become ready: 0 if it only lacks the winning tile.
int Player::aiprepare() {
    countSuits();
    const int tilesToReady = calcSyanten();
    if (maxHand != 14)
        return tilesToReady;
    const auto orphanKinds = std::ranges::count_if(kOrphanKinds, [this](int kind) { return exists(kind, /*withShown=*/false) > 0; });
    aiPlan = orphanKinds >= 10 ? PLAN::Thirteen : PLAN::UNKNOWN; // this plan collects all thirteen ones, nines and honours
    // A ready hand that is concealed usually scores enough, unless the variant requires a higher minimum (`fanNeed`).
    const bool canWinWithoutPlan = tilesToReady <= 0 && shown.empty() && fanNeed < 2;
    if (aiPlan == PLAN::Thirteen || canWinWithoutPlan)
        return tilesToReady;
    aiPlan = oneSuitPlan(tilesToReady);
    if (aiPlan == PLAN::UNKNOWN && shouldCollectTriplets())
        aiPlan = PLAN::Toitoi; // only triplets
    return tilesToReady;
}

// Returns the plan for the suit that the hand should collect, besides honours, or UNKNOWN if no suit has enough tiles.
PLAN Player::oneSuitPlan(int tilesToReady) const {
    // If the variant only allows wins of a certain value, the hand needs a plan in any case. Changing a hand that is nearly ready
    // costs time, so it needs more tiles of the suit.
    const int minTiles = fanNeed >= 2 ? 0 : tilesToReady == 1 ? 11 : 9;
    Best best;
    for (int suit = 0; suit < 3; ++suit) {
        if (const int honours = tileCount[3]; tileCount[suit] + honours < minTiles)
            continue;
        std::vector<Tile> tilesOfSuit;
        std::ranges::copy_if(hand, std::back_inserter(tilesOfSuit), [=](const Tile &tile) { return tile.type() / 9 == suit; });
        int score = 10000 * tileCount[suit];
        for (const Tile &tile : tilesOfSuit)
            score += 100 * tileScore(tile, tilesOfSuit);
        // A meld of another suit rules the plan out: `best` ignores negative scores.
        for (int otherSuit = 0; otherSuit < 3; ++otherSuit)
            if (otherSuit != suit && std::ranges::any_of(shown, [=](const Set &meld) { return meld.start.type() / 9 == otherSuit; }))
                score -= 1'000'000;
        best.consider(suit, score);
    }
    return best.index < 0 ? PLAN::UNKNOWN : static_cast<PLAN>(best.index + 1); // 1 to 3: man, sou, pin
}

// Returns whether the hand has enough pairs and triplets to aim for four triplets and a pair. The limits are rules of thumb.
bool Player::shouldCollectTriplets() const {
    int shownTriplets = 0;
    for (const Set &meld : shown) {
        if (meld.type == Meld::Chi) // a run, which cannot be taken back
            return false;
        shownTriplets += meld.type == Meld::Pon || meld.type == Meld::Kan;
    }
    int concealedTriplets = 0, pairs = 0;
    int extraValue = 0; // of other patterns that these triplets could score
    std::array<bool, 34> isCollectable{};
    for (int kind = 0; kind < 34; ++kind) {
        const int copies = exists(kind, /*withShown=*/false);
        const bool canGetThirdCopy = sea_type_remain[kind] > 0; // the seat has not seen all of them
        if (copies < 2 || (copies == 2 && !canGetThirdCopy))
            continue;
        isCollectable[kind] = true;
        ++(copies == 2 ? pairs : concealedTriplets);
        if (isHonour(kind))
            extraValue += tileScore(Tile(firstTileOf(kind)), hand) / 5;
    }
    for (int kind = 0; mj_type != MJ_TYPE::CANTON && kind < 27; ++kind) { // CANTON has no patterns for such triplets
        const bool areThreeInARow = kind % 9 < 7 && isCollectable[kind] && isCollectable[kind + 1] && isCollectable[kind + 2];
        const bool areInAllSuits = kind < 9 && isCollectable[kind] && isCollectable[kind + 9] && isCollectable[kind + 18];
        extraValue += (areThreeInARow ? 20 : 0) + (areInAllSuits ? 24 : 0);
    }
    const int triplets = shownTriplets + concealedTriplets;
    if (triplets == 0)
        return pairs >= 4 && extraValue > 0;
    return triplets + shownTriplets + pairs >= 5; // those on the table count twice, as they cannot be used otherwise
}

// Returns the index of the tile that the computer player discards. With `onlyUnlocked`, which only advice for the human uses,
// tiles are skipped that must not be discarded in this turn.
int Player::aiSelect(bool onlyUnlocked) {
    if (isStun) // the handicap in favour of the human
        return context->random().range(0, size());
    if (fixdiscard || reached) // in the tutorial, or after declaring a ready hand, the seat discards the tile that it has just drawn
        return size() - 1;
    if (oldAI && !onlyUnlocked)
        return aiSelectFromKRV(); // the choice of the older computer player
    // The searches below return the index of a discard, and store its rating in their first parameter.
    int unusedScore = 0;
    if (const int index = expectedIncome(unusedScore); index != -1) // leaves a ready hand that scores
        return index;
    aiprepare(); // chooses what kind of hand to aim for
    if (const int index = discardForPlan(onlyUnlocked); index != -1)
        return index;
    return ai_tenhou_select(unusedScore, onlyUnlocked);
}

// The computer player plans to collect only one suit and honours, or only triplets. Returns the index of the tile that this plan
// needs least, or -1 if there is no such plan or it needs every tile. With `onlyUnlocked`, tiles are skipped that must not be
// discarded in this turn.
int Player::discardForPlan(bool onlyUnlocked) const {
    if (aiPlan == PLAN::UNKNOWN || aiPlan == PLAN::Thirteen || aiPlan == PLAN::Sixteen) // no plan, or one for a special hand
        return -1;
    for (int i = 0; i < size(); ++i) {
        const int kind = hand[i].type();
        const bool isUselessHonour = isHonour(kind) && sea_type_remain[kind] <= 0 && exists(kind, /*withShown=*/false) == 1;
        if (isUselessHonour && canDiscard(i, onlyUnlocked)) // a single one of which no other copy can come
            return i;
    }
    Best best;
    if (aiPlan == PLAN::Toitoi) { // only triplets
        for (int i = 0; i < size(); ++i)
            if (canDiscard(i, onlyUnlocked))
                best.consider(i, discardScoreForTriplets(hand[i]));
        return best.index;
    }
    const int suitOfPlan = static_cast<int>(aiPlan) - 1; // the plans for man, sou and pin have the numbers 1 to 3
    const bool isPlanComplete = std::max({tileCount[0], tileCount[1], tileCount[2]}) + tileCount[3] >= maxHand;
    if (isPlanComplete)
        return -1;
    // Tiles of the smaller of the other two suits go first and, within a suit, the least useful one.
    for (int i = 0; i < size(); ++i)
        if (const int suit = hand[i].type() / 9; suit != suitOfPlan && suit < 3 && canDiscard(i, onlyUnlocked))
            best.consider(i, (maxHand - tileCount[suit]) * 10000 + 100 - tileScore(hand[i], hand));
    return best.index;
}

// Rates a tile as a discard from a hand that collects triplets; higher is better to discard. The weights are empirical. Single
// tiles go first, then pairs, then triplets. The more a triplet of honours would score (fanTile), the longer their pair stays.
// Among equals, tiles of which fewer copies can still come (sea_type_remain) go first.
int Player::discardScoreForTriplets(Tile tile) const {
    const int kind = tile.type(), copies = exists(kind, /*withShown=*/false);
    int score = copies == 1 ? 1'000'000 : copies == 2 ? 100'000 - 50'000 * fanTile(tile) : 0;
    score += (4 - sea_type_remain[kind]) * 10000 + 100 - tileScore(tile, hand) - 100 * fanTile(tile);
    if (isHonour(kind))
        return score;
    // Triplets of three ranks in a row, and of one rank in all suits, are patterns of their own in some variants.
    const auto holds = [this](int other) { return exists(other, /*withShown=*/true) >= 1; };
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

// Returns the index of the discard after which the most unseen tiles would bring the hand closer to being ready, and rates it in
// `ret_score`. With `onlyUnlocked`, tiles are skipped that are locked, that is, that must not be discarded in this turn.
int Player::ai_tenhou_select(int &ret_score, bool onlyUnlocked) {
    int tilesToReady = calcSyanten(); // also prepares `syanten` for the functions below
    ret_score = 0;
    int bestIndex = 0;
    std::array<int, 34> lastIndexOfKind;
    lastIndexOfKind.fill(-1);
    for (int i = 0; i < size(); ++i)
        if (const int kind = hand[i].type(); kind >= 0 && kind < 34 && canDiscard(i, onlyUnlocked))
            lastIndexOfKind[kind] = i;
    // Normally, an improvement is a draw after which the hand needs fewer tiles than it needs now. But if the best discard is
    // locked, any other one makes the hand worse, so a draw has to improve on the best hand that is still possible.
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

// Finds the discard that leaves the hand closest to being ready. Returns how many useful tiles it then needs, and the discard's
// index. `indexOfKind` is -1 for kinds that cannot be discarded. `syanten`, which counts the needed tiles, must contain the hand.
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

// Returns how many of the tiles that the seat has not seen would improve the hand after a discard, so that it needs fewer than
// `tilesToReady` further tiles to become ready. 0 stands for a ready hand whose wins would score nothing: any other kind may change
// that, so all of them count. `syanten`, which counts the needed tiles, must contain the hand.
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

// Rates a tile as a discard; higher is better to discard. The weights are empirical. The caller adds 10000 for each unseen tile
// that would improve the hand after the discard. This rating therefore only decides between discards for which that number is
// equal, except that `protection` outweighs two such tiles.
int Player::discardScore(int kind) const {
    const Tile tile(firstTileOf(kind));
    if (!isHonour(kind)) {
        const bool hasRedFive = mj_type == MJ_TYPE::JAPAN &&
                                std::ranges::any_of(hand, [=](const Tile &held) { return held.type() == kind && held.isRed(); });
        const int usefulness = 10 * tile.rankScore() + tileScore(tile, hand) / 10; // of its rank in general, and to this hand
        return 59 - usefulness - (hasRedFive ? 50 : 0);
    }
    // Triplets of all winds, or of all dragons, are a valuable pattern. Some variants also reward triplets of three winds. With
    // enough winds or dragons, of which a kind counts at most twice, the hand therefore keeps them.
    const bool isForWinds = isWind(kind);
    const bool scoresThreeWinds = mj_type == MJ_TYPE::Korvane || mj_type == MJ_TYPE::TAIWAN || mj_type == MJ_TYPE::ZUNGJUNG;
    const int minToKeep = isForWinds && !scoresThreeWinds ? 7 : 5;
    int collected = 0;
    for (int other = kFirstWind; other < 34; ++other)
        if (isWind(other) == isForWinds)
            collected += std::min(exists(other, /*withShown=*/true), 2);
    const int protection = collected >= minToKeep ? 20000 + (isForWinds ? 100 : 110) * collected : 0;
    const int valueOfTriplet = fanTile(tile);
    return 900 - 100 * valueOfTriplet - protection;
}
