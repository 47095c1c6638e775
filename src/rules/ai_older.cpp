// The older computer player of the house variant: it aims at one suit or at triplets and throws by fixed rules.
#include "rules/player.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

namespace {

// By suit: man, sou, pin, and the type that each of them makes.
constexpr int kTypes[] = {Player::TYPE_MAN, Player::TYPE_SHO, Player::TYPE_TON};

// Its rules for the discard. Places are those of the sorted hand; -1: none.
class OlderDiscard {
public:
    explicit OlderDiscard(const Player &seat) : seat_(seat), hand_(seat.hand) {
        Player::sort(hand_);
        const auto wanted = std::ranges::find_if(kTypes, [&](int type) { return seat.typeCard[type]; });
        wanted_ = wanted == std::end(kTypes) ? -1 : static_cast<int>(wanted - kTypes);
    }

    // The first rule that finds a tile decides.
    int value() const {
        for (const int place : {
                 first([this](int i) { return isHonour(i) && isLone(i) && !isOwnWind(i); }),
                 first([this](int i) { return isHonour(i) && isLone(i); }),
                 first([this](int i) { return isUnwanted(i) && isLone(i); }),
                 unwantedSuit(),
                 first([this](int i) { return isFar(i, 1); }),
                 first([this](int i) { return isLone(i); }),
                 first([this](int i) { return isUnwanted(i) && !isHonour(i); }),
                 first([this](int i) { return kind(i) >= 27 && kind(i) < 31 && !isOwnWind(i); }),
                 first([this](int i) { return i % 2 == 0 && isFar(i, 2); }),
             })
            if (place >= 0)
                return hand_[place].value;
        AltDebug::Debug::LogError(seat_.posst(), "should not be here 1 !!!");
        return hand_.front().value;
    }

private:
    template <class Holds>
    int first(Holds holds) const {
        for (int i = 0; i < seat_.size(); ++i)
            if (holds(i))
                return i;
        return -1;
    }
    int kind(int i) const { return hand_[i].type(); }
    bool isHonour(int i) const { return kind(i) >= 27; }
    bool isOwnWind(int i) const { return kind(i) < 31 && (kind(i) == 27 + seat_.position || kind(i) == 27 + seat_.numRound / 4); }
    bool isUnwanted(int i) const { return wanted_ >= 0 && kind(i) / 9 != wanted_; }
    bool isLone(int i) const { return (i == 0 || kind(i - 1) != kind(i)) && (i + 1 == seat_.size() || kind(i + 1) != kind(i)); }
    // From the tiles so many places before and behind.
    bool isFar(int i, int by) const {
        return (i + by >= seat_.size() || kind(i + by) - kind(i) > 1) && (i < by || kind(i) - kind(i - by) > 1);
    }

    // With few pairs, the smaller of the two other suits; the higher one is left alone where the lower one is missing.
    int unwantedSuit() const {
        if (wanted_ < 0 || seat_.countPair + seat_.countPongKong > 3)
            return -1;
        const int lower = wanted_ == 0 ? 1 : 0, higher = wanted_ == 2 ? 1 : 2;
        const auto tilesOf = [this](int suit) { return std::ranges::count_if(hand_, [=](const Tile &tile) { return tile.type() / 9 == suit; }); };
        const int thrown = tilesOf(higher) > 0 && tilesOf(higher) <= tilesOf(lower) ? higher : lower;
        return first([=, this](int i) { return kind(i) / 9 == thrown; });
    }

    const Player &seat_;
    std::vector<Tile> hand_;
    int wanted_; // the suit of the hand's type
};

} // namespace

void Player::calculateCardType() {
    countMan = countTon = countSho = countPongKong = countSheung = countPair = countScore = 0;
    typeCard = typeExclusive = {};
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
    const int value = OlderDiscard(*this).value();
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
        for (const int ways = canChiWay(current_discard.value); const int way : kChiWays)
            if (ways & way) {
                action = ACTION::CHI;
                actionExt = way;
                break;
            }
}
