// What a waiting hand can expect to collect, and whether reach is worth declaring.
#include "rules/player.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

using AltDebug::Debug;

// What one wait is worth: the points of winning on it, for every copy still unseen. The fan goes to `fan`.
int Player::waitValue(const Tile &wait, int &fan) {
    fan = 0;
    const int kind = wait.type(), unseen = sea_type_remain[kind];
    if (unseen <= 0)
        return 0;
    int instance = kind * 4;
    while (instance < kind * 4 + 3 && exists(Tile(instance), false))
        ++instance;
    canRon(instance, false);
    update_max_win_hand();
    fan = max_win_hand.total_fan;
    const bool counts = fan >= fanNeed && !(mj_type == MJ_TYPE::ZUNGJUNG && fan == 1);
    return unseen * rule->fanToScore(counts ? fan : 0);
}

// What the waits that discarding a tile leaves are worth together. Each is given its fan: that of a win by which the hand
// waited for them.
int Player::valueWithout(int position, std::vector<Tile> &waits) {
    const Tile tile = hand[position];
    hand.erase(hand.begin() + position);
    const std::vector<Tile> before = std::exchange(winning_waits, waits);
    int sum = 0;
    for (Tile &wait : waits) {
        int fan = 0;
        sum += waitValue(wait, fan);
        if (sea_type_remain[wait.type()] > 0)
            wait.fan = fan;
    }
    winning_waits = before;
    hand.insert(hand.begin() + position, tile);
    return sum;
}

int Player::expectedIncome(int &max_score) {
    max_score = -1;
    if (size() % 3 == 1) {
        int sum = 0, fan = 0;
        for (const Tile &wait : real_ready_hand)
            sum += waitValue(wait, fan);
        if (sum > 0)
            max_score = 100 * sum + 99;
        return -1;
    }
    canReach();
    int bestPosition = -1, scored = -1;
    for (int j = 0; j < size() && j < static_cast<int>(ready_hand.size()); ++j) {
        std::vector<Tile> &waits = ready_hand[j];
        real_ready_hand = waits;
        if (waits.empty())
            continue;
        if (scored >= 0 && hand[j] == hand[scored]) {
            for (std::size_t k = 0; k < waits.size() && k < ready_hand[scored].size(); ++k)
                waits[k].fan = ready_hand[scored][k].fan;
            real_ready_hand = waits;
            continue;
        }
        scored = j;
        const int sum = valueWithout(j, waits);
        real_ready_hand = waits;
        Debug::Log("expectedIncome: Score", sum);
        if (sum <= 0)
            continue;
        if (const int score = tileScore(hand[j], hand) + 100 * sum; score > max_score) {
            max_score = score;
            bestPosition = j;
        }
    }
    if (bestPosition == -1)
        return -1;
    int last = bestPosition;
    for (int j = bestPosition; j < size(); ++j)
        if (hand[j] == hand[bestPosition])
            last = j;
    return last;
}

bool Player::isReachable() {
    bool reachable = false;
    if (canReach()) {
        int score = 0;
        const int position = expectedIncome(score);
        Debug::Log("expectedIncome ", position, " ", score);
        reachable = position != -1;
    }
    switch (mj_type) {
    case MJ_TYPE::TAIWAN:
    case MJ_TYPE::TW16:
        return reachable && !watering && !canTsumo();
    case MJ_TYPE::JAPAN:
        return reachable && isMenzen() && tileRemain > 3;
    default:
        return false;
    }
}
