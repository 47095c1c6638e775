// The older computer player of the house variant: it aims at one suit or at triplets and throws by fixed rules.
#include "rules/player.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>
#include <functional>

void Player::calculateCardType() {
    countMan = countTon = countSho = countPongKong = countSheung = countPair = countScore = 0;
    typeCard = typeExclusive = {};
    // By suit: man, sou, pin, and the type that each of them makes.
    constexpr int kTypes[] = {TYPE_MAN, TYPE_SHO, TYPE_TON};
    std::array<int, 3> weight{};
    for (const Set &meld : shown) {
        if (meld.type == Meld::Chi)
            typeExclusive[TYPE_PONGPONG] = true;
        else
            ++countPongKong;
        const int suit = meld.start.type() / 9;
        if (suit > 2)
            continue;
        weight[suit] += 3;
        for (int other = 0; other < 3; ++other)
            typeExclusive[kTypes[other]] |= other != suit;
    }
    int *const counts[] = {&countMan, &countSho, &countTon};
    for (const Tile &tile : hand)
        if (const int suit = tile.type() / 9; suit < 3) {
            ++*counts[suit];
            ++weight[suit];
        }
    for (int j = 0; j + 1 < size(); ++j)
        if (hand[j] == hand[j + 1]) {
            const bool triplet = j + 2 < size() && hand[j + 2] == hand[j];
            ++(triplet ? countPongKong : countPair);
            j += triplet ? 2 : 1;
        }
    typeCard[TYPE_PONGPONG] = countPongKong + countPair > 3;
    for (int suit = 0; suit < 3; ++suit)
        typeCard[kTypes[suit]] = weight[suit] > 7 || weight[suit] == std::ranges::max(weight);
    for (int type = 0; type < TYPE_TOTAL; ++type)
        typeCard[type] = typeCard[type] && !typeExclusive[type];
}

int Player::aiSelectFromKRV() {
    calculateCardType();
    std::vector<Tile> sorted = hand;
    sort(sorted);
    const int count = size(), sou = countMan, pin = countMan + countSho, honours = pin + countTon;
    const auto kind = [&](int i) { return sorted[i].type(); };
    const auto lone = [&](int i) { return (i == 0 || kind(i - 1) != kind(i)) && (i + 1 == count || kind(i + 1) != kind(i)); };
    const auto ownWind = [&](int k) { return k == 27 + position || k == 27 + numRound / 4; };
    const auto first = [](int from, int to, const std::function<bool(int)> &holds) {
        for (int i = from; i < to; ++i)
            if (holds(i))
                return i;
        return -1;
    };
    const auto byType = [&]() -> int {
        const bool few = countPair + countPongKong <= 3;
        int found = -1;
        if (typeCard[TYPE_MAN]) {
            found = first(sou, count, lone);
            if (found < 0 && few)
                found = countSho >= countTon && countTon > 0 ? pin : countSho > 0 ? sou : -1;
        } else if (typeCard[TYPE_SHO]) {
            found = first(0, sou, lone);
            found = found < 0 ? first(pin, count, lone) : found;
            if (found < 0 && few)
                found = countMan >= countTon && countTon > 0 ? pin : countMan > 0 ? 0 : -1;
        } else if (typeCard[TYPE_TON]) {
            found = first(0, pin, lone);
            if (found < 0 && few)
                found = countMan >= countSho && countSho >= 1 ? sou : countMan > 0 ? 0 : -1;
        }
        return found;
    };
    const auto uselessWind = [&]() -> int {
        int found = -1;
        for (int wind = 27; wind < 31 && found < 0; ++wind)
            if (!ownWind(wind))
                found = first(honours, count, [&](int i) { return kind(i) == wind; });
        if (typeCard[TYPE_MAN])
            return countSho + countTon > 0 ? sou : found;
        if (typeCard[TYPE_SHO])
            return countMan > 0 ? 0 : countTon > 0 ? pin : found;
        return typeCard[TYPE_TON] && countMan + countSho > 0 ? 0 : found;
    };
    const auto farFrom = [&](int i, int by) {
        return (i + by >= count || kind(i + by) - kind(i) > 1) && (i < by || kind(i) - kind(i - by) > 1);
    };
    // The first rule that yields a tile wins.
    int chosen = first(honours, count, [&](int i) { return lone(i) && (kind(i) >= 31 || !ownWind(kind(i))); });
    for (const std::function<int()> &rule : {std::function<int()>([&] { return first(honours, count, lone); }), std::function<int()>(byType),
                                             std::function<int()>([&] { return first(0, count, [&](int i) { return farFrom(i, 1); }); }),
                                             std::function<int()>([&] { return first(0, count, lone); }), std::function<int()>(uselessWind),
                                             std::function<int()>([&] { return first(0, count, [&](int i) { return i % 2 == 0 && farFrom(i, 2); }); })})
        if (chosen < 0)
            chosen = rule();
    if (chosen < 0) {
        chosen = 0;
        AltDebug::Debug::LogError(posst(), "should not be here 1 !!!");
    }
    const int value = sorted[std::min(chosen, count - 1)].value;
    return static_cast<int>(std::ranges::find(hand, value, &Tile::value) - hand.begin());
}

void Player::aiCommandFromKRV(Tile current_discard) {
    action = ACTION::CANCEL;
    actionExt = 0;
    calculateCardType();
    const int kind = current_discard.type();
    const int bits = kind >= 0 && kind < 34 ? waiting_list[kind] : 0;
    if (bits & kWinBit) {
        action = ACTION::AGARI;
        return;
    }
    const bool fits = (typeCard[TYPE_MAN] && kind < 9) || (typeCard[TYPE_SHO] && kind / 9 == 1) || (typeCard[TYPE_TON] && kind / 9 == 2);
    const bool takes = typeCard[TYPE_PONGPONG] || kind >= 27 || fits;
    if ((bits & kKanBit) && takes)
        action = ACTION::KAN;
    else if ((bits & kPonBit) && takes)
        action = ACTION::PON;
    else if ((bits & kChiBit) && fits)
        for (const int ways = canChiWay(current_discard.value); const int way : {1, 2, 4})
            if (ways & way) {
                action = ACTION::CHI;
                actionExt = way;
                break;
            }
}
