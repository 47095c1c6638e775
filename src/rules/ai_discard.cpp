// The computer player's discard: a plan for the hand first, and where there is none, the tile after which most unseen
// tiles improve it.
#include "rules/player.h"

#include <algorithm>
#include <cstdint>

namespace {

int windThreshold(MJ_TYPE type) {
    return type == MJ_TYPE::Korvane || type == MJ_TYPE::TAIWAN || type == MJ_TYPE::ZUNGJUNG ? 5 : 7;
}

// Keeps the first position with the highest score; scores below 0 are never chosen.
struct Best {
    int position = -1, score = -1;
    void offer(int candidate, int candidateScore) {
        if (candidateScore > score) {
            score = candidateScore;
            position = candidate;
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
    const int distance = calcSyanten(-1);
    if (maxHand != 14)
        return distance;
    const auto orphans = std::ranges::count_if(kOrphanKinds, [this](int kind) { return exists(kind, false) > 0; });
    aiPlan = orphans >= 10 ? PLAN::Thirteen : PLAN::UNKNOWN;
    if (aiPlan == PLAN::Thirteen || (distance <= 0 && shown.empty() && fanNeed < 2))
        return distance;
    aiPlan = oneSuitPlan(distance);
    if (aiPlan == PLAN::UNKNOWN && plansTriplets())
        aiPlan = PLAN::Toitoi;
    return distance;
}

PLAN Player::oneSuitPlan(int distance) const {
    const int needed = fanNeed >= 2 ? 0 : distance == 1 ? 11 : 9;
    Best best;
    for (int suit = 0; suit < 3; ++suit) {
        std::vector<Tile> ofSuit;
        std::ranges::copy_if(hand, std::back_inserter(ofSuit), [=](const Tile &tile) { return tile.type() / 9 == suit; });
        int score = 10000 * tileCount[suit];
        for (const Tile &tile : ofSuit)
            score += 100 * tileScore(tile, ofSuit);
        for (int other = 0; other < 3; ++other)
            if (other != suit && std::ranges::any_of(shown, [=](const Set &meld) { return meld.start.type() / 9 == other; }))
                score -= 1'000'000;
        if (tileCount[suit] + tileCount[3] >= needed)
            best.offer(suit, score);
    }
    return best.position < 0 ? PLAN::UNKNOWN : static_cast<PLAN>(best.position + 1);
}

bool Player::plansTriplets() const {
    int shownTriplets = 0, triplets = 0, pairs = 0, chance = 0;
    for (const Set &meld : shown) {
        if (meld.type == Meld::Chi)
            return false;
        shownTriplets += meld.type == Meld::Pon || meld.type == Meld::Kan;
    }
    std::array<bool, 34> marked{};
    for (int kind = 0; kind < 34; ++kind) {
        const int copies = exists(kind, false);
        if (copies < 2 || (copies == 2 && sea_type_remain[kind] <= 0))
            continue;
        marked[kind] = true;
        (copies == 2 ? pairs : triplets) += 1;
        if (kind >= 27)
            chance += tileScore(Tile(kind * 4), hand) / 5;
    }
    for (int first = 0; mj_type != MJ_TYPE::CANTON && first < 27; ++first) {
        chance += first % 9 < 7 && marked[first] && marked[first + 1] && marked[first + 2] ? 20 : 0;
        chance += first < 9 && marked[first] && marked[first + 9] && marked[first + 18] ? 24 : 0;
    }
    const int all = shownTriplets + triplets;
    return (all == 0 && pairs >= 4 && chance > 0) || (all >= 1 && all + shownTriplets + pairs >= 5);
}

int Player::aiSelect(bool onlyFree) {
    if (isStun)
        return context->random().range(0, size());
    if (fixdiscard || reached)
        return size() - 1;
    if (oldAI && !onlyFree)
        return aiSelectFromKRV();
    int score = 0;
    if (const int ready = expectedIncome(score); ready != -1)
        return ready;
    aiprepare();
    if (const int planned = selectByPlan(onlyFree); planned != -1)
        return planned;
    return ai_tenhou_select(score, onlyFree);
}

int Player::selectByPlan(bool onlyFree) const {
    if (aiPlan == PLAN::UNKNOWN || aiPlan == PLAN::Thirteen || aiPlan == PLAN::Sixteen)
        return -1;
    for (int i = 0; i < size(); ++i)
        if (const int kind = hand[i].type(); kind >= 27 && kind < 34 && sea_type_remain[kind] <= 0 && exists(kind, false) == 1 && mayGo(i, onlyFree))
            return i; // a lone honour that will never have company
    Best best;
    if (aiPlan == PLAN::Toitoi) {
        for (int i = 0; i < size(); ++i)
            if (mayGo(i, onlyFree))
                best.offer(i, scoreForTriplets(hand[i]));
        return best.position;
    }
    const int target = static_cast<int>(aiPlan) - 1;
    if (std::max({tileCount[0], tileCount[1], tileCount[2]}) + tileCount[3] >= maxHand)
        return -1;
    for (int i = 0; i < size(); ++i)
        if (const int suit = hand[i].type() / 9; suit != target && suit < 3 && mayGo(i, onlyFree))
            best.offer(i, (maxHand - tileCount[suit]) * 10000 + 100 - tileScore(hand[i], hand));
    return best.position;
}

// How gladly a hand of triplets gives a tile away.
int Player::scoreForTriplets(Tile tile) const {
    const int kind = tile.type(), copies = exists(kind, false);
    int score = copies == 1 ? 1'000'000 : copies == 2 ? 100'000 - 50'000 * fanTile(tile) : 0;
    score += (4 - sea_type_remain[kind]) * 10000 + 100 - tileScore(tile, hand) - 100 * fanTile(tile);
    if (kind >= 27)
        return score;
    const auto held = [this](int other) { return exists(other, true) >= 1; };
    const int rank = tile.rank();
    if (mj_type == MJ_TYPE::Korvane || mj_type == MJ_TYPE::ZUNGJUNG) {
        score -= rank <= 7 && held(kind + 1) && held(kind + 2) ? 1000 : 0;
        score -= rank > 1 && rank < 9 && held(kind - 1) && held(kind + 1) ? 1000 : 0;
        score -= rank >= 3 && held(kind - 1) && held(kind - 2) ? 1000 : 0;
    }
    const bool threeColours = mj_type == MJ_TYPE::Korvane || mj_type == MJ_TYPE::ZUNGJUNG || mj_type == MJ_TYPE::JAPAN;
    if (threeColours && held(kind % 9) && held(kind % 9 + 9) && held(kind % 9 + 18))
        score -= 1500;
    return score;
}

int Player::ai_tenhou_select(int &ret_score, bool onlyFree) {
    int before = calcSyanten(-1);
    ret_score = 0;
    int result = 0;
    std::array<int, 34> lastOf;
    lastOf.fill(-1);
    for (int i = 0; i < size(); ++i)
        if (const int kind = hand[i].type(); kind >= 0 && kind < 34 && mayGo(i, onlyFree))
            lastOf[kind] = i;
    if (onlyFree)
        before = nearestWithout(lastOf, result);
    for (int kind = 0; kind < 34; ++kind) {
        if (lastOf[kind] < 0)
            continue;
        const int accepted = acceptedWithout(kind, before);
        if (accepted == 0)
            continue;
        const int score = 10000 * accepted + keepingScore(kind);
        if (score > ret_score) {
            ret_score = score;
            result = lastOf[kind];
        }
    }
    return result;
}

// A hand that has to give away what it needs is measured by the best that it can keep. The seat's counter holds the hand.
int Player::nearestWithout(const std::array<int, 34> &places, int &position) {
    int nearest = INT32_MAX;
    for (int kind = 0; kind < 34; ++kind) {
        if (places[kind] < 0)
            continue;
        syanten.remove(kind);
        if (const int distance = syanten.count(*rule); distance < nearest) {
            nearest = distance;
            position = places[kind];
        }
        syanten.add(kind);
    }
    return nearest;
}

// How many unseen tiles would improve the hand after one of a kind was discarded. The seat's counter holds the hand.
int Player::acceptedWithout(int kind, int before) {
    int accepted = 0;
    syanten.remove(kind);
    for (int drawn = 0; drawn < 34; ++drawn) {
        if (drawn == kind || sea_type_remain[drawn] <= 0)
            continue;
        bool better = before == 0;
        if (!better) {
            syanten.add(drawn);
            better = syanten.count(*rule) < before;
            syanten.remove(drawn);
        }
        accepted += better ? sea_type_remain[drawn] : 0;
    }
    syanten.add(kind);
    return accepted;
}

// What speaks for and against discarding a kind besides what the hand would accept.
int Player::keepingScore(int kind) const {
    const Tile tile(kind * 4);
    if (kind < 27) {
        const bool red = mj_type == MJ_TYPE::JAPAN &&
                         std::ranges::any_of(hand, [=](const Tile &own) { return own.type() == kind && own.isRed(); });
        return 50 - 10 * tile.rankScore() - (red ? 50 : 0) + 9 - tileScore(tile, hand) / 10;
    }
    const bool wind = kind < 31;
    int group = 0;
    for (int other = wind ? 27 : 31; other < (wind ? 31 : 34); ++other)
        group += std::min(exists(other, true), 2);
    const int collected = wind ? windThreshold(mj_type) : 5;
    return 900 - 100 * fanTile(tile) - (group >= collected ? 20000 + (wind ? 100 : 110) * group : 0);
}
