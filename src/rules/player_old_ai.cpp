// The older and simpler computer player. It collects one suit or triplets, and discards by a fixed list of rules.
#include "rules/player.h"

#include "foundation/core/alt_debug.h"

#include <algorithm>

namespace {

// The hand type that collects each suit, in the order man, sou, pin.
constexpr int kTypeOfSuit[] = {Player::TYPE_MAN, Player::TYPE_SHO, Player::TYPE_TON};

// Chooses the discard. All indices refer to a sorted copy of the hand, in which equal and neighbouring tiles are adjacent.
class OldAIDiscard {
public:
    explicit OldAIDiscard(const Player &seat) : seat_(seat), sortedHand_(seat.hand) {
        Player::sort(sortedHand_);
        const auto type = std::ranges::find_if(kTypeOfSuit, [&](int typeOfSuit) { return seat.typeCard[typeOfSuit]; });
        collectedSuit_ = type == std::end(kTypeOfSuit) ? -1 : static_cast<int>(type - kTypeOfSuit);
    }

    // Returns the `value` of the tile to discard. The first rule that finds a tile decides: single honours go first, then tiles
    // of other suits than the collected one, and finally tiles that have no neighbours.
    int tileValue() const {
        for (const int index : {
                 findFirst([this](int i) { return isHonour(i) && isSingle(i) && !isValuableWind(i); }),
                 findFirst([this](int i) { return isHonour(i) && isSingle(i); }),
                 findFirst([this](int i) { return isOfOtherSuit(i) && isSingle(i); }),
                 findInUnwantedSuit(),
                 findFirst([this](int i) { return isIsolated(i, 1); }),
                 findFirst([this](int i) { return isSingle(i); }),
                 findFirst([this](int i) { return isOfOtherSuit(i) && !isHonour(i); }),
                 findFirst([this](int i) { return isWind(kind(i)) && !isValuableWind(i); }),
                 findFirst([this](int i) { return i % 2 == 0 && isIsolated(i, 2); }),
             })
            if (index >= 0)
                return sortedHand_[index].value;
        AltDebug::Debug::LogError(seat_.posst(), "should not be here 1 !!!");
        return sortedHand_.front().value;
    }

private:
    // Returns -1 if no tile matches.
    template <class Matches>
    int findFirst(Matches matches) const {
        for (int i = 0; i < seat_.size(); ++i)
            if (matches(i))
                return i;
        return -1;
    }
    int kind(int i) const { return sortedHand_[i].type(); }
    bool isHonour(int i) const { return kind(i) >= kFirstWind; }
    bool isValuableWind(int i) const { // the seat wind or the prevailing wind
        return kind(i) < kFirstDragon && (kind(i) == kFirstWind + seat_.position || kind(i) == kFirstWind + seat_.numRound / 4);
    }
    bool isOfOtherSuit(int i) const { return collectedSuit_ >= 0 && kind(i) / 9 != collectedSuit_; }
    bool isSingle(int i) const { return (i == 0 || kind(i - 1) != kind(i)) && (i + 1 == seat_.size() || kind(i + 1) != kind(i)); }
    // Whether the tiles that lie `steps` positions before and after this one differ from it by more than one rank.
    bool isIsolated(int i, int steps) const {
        return (i + steps >= seat_.size() || kind(i + steps) - kind(i) > 1) && (i < steps || kind(i) - kind(i - steps) > 1);
    }

    // Finds a tile of the smaller of the two suits that the hand does not collect. Hands with many pairs and triplets keep
    // them all. If only the later suit (in the order man, sou, pin) is left, it is not touched here.
    int findInUnwantedSuit() const {
        if (collectedSuit_ < 0 || seat_.countPair + seat_.countPongKong > 3)
            return -1;
        const int earlierSuit = collectedSuit_ == 0 ? 1 : 0, laterSuit = collectedSuit_ == 2 ? 1 : 2;
        const auto countTiles = [this](int suit) {
            return std::ranges::count_if(sortedHand_, [=](const Tile &tile) { return tile.type() / 9 == suit; });
        };
        const bool isLaterSmaller = countTiles(laterSuit) > 0 && countTiles(laterSuit) <= countTiles(earlierSuit);
        const int unwantedSuit = isLaterSmaller ? laterSuit : earlierSuit;
        return findFirst([=, this](int i) { return kind(i) / 9 == unwantedSuit; });
    }

    const Player &seat_;
    std::vector<Tile> sortedHand_;
    int collectedSuit_; // -1 if the hand does not collect a suit
};

} // namespace

// Determines what the older computer player can collect: one suit or triplets (`typeCard`). Melds on the table rule some of that
// out (`typeExclusive`). Also counts the tiles of man, sou (Sho) and pin (Ton), the triplets (PongKong) and the pairs.
void Player::calculateCardType() {
    countMan = countTon = countSho = countPongKong = countSheung = countPair = countScore = 0;
    typeCard = typeExclusive = {};
    std::array<int, 3> tilesOfSuit{}; // in melds and hand
    for (const Set &meld : shown) {
        if (meld.type == Meld::Chi) // a run
            typeExclusive[TYPE_PONGPONG] = true;
        else
            ++countPongKong;
        const int suit = meld.start.type() / 9;
        if (suit > 2) // honours fit any suit
            continue;
        tilesOfSuit[suit] += 3;
        for (int otherSuit = 0; otherSuit < 3; ++otherSuit)
            typeExclusive[kTypeOfSuit[otherSuit]] |= otherSuit != suit;
    }
    int *const countOfSuit[] = {&countMan, &countSho, &countTon};
    for (const Tile &tile : hand)
        if (const int suit = tile.type() / 9; suit < 3) {
            ++*countOfSuit[suit];
            ++tilesOfSuit[suit];
        }
    for (int i = 0; i + 1 < size(); ++i) // equal tiles are neighbours, except for the tile that was just drawn
        if (hand[i] == hand[i + 1]) {
            const bool isTriplet = i + 2 < size() && hand[i + 2] == hand[i];
            ++(isTriplet ? countPongKong : countPair);
            i += isTriplet ? 2 : 1; // skips the rest of the group
        }
    // The hand collects triplets if it has at least four groups, and a suit if it has at least eight tiles of it or the most.
    typeCard[TYPE_PONGPONG] = countPongKong + countPair > 3;
    for (int suit = 0; suit < 3; ++suit)
        typeCard[kTypeOfSuit[suit]] = tilesOfSuit[suit] > 7 || tilesOfSuit[suit] == std::ranges::max(tilesOfSuit);
    for (int type = 0; type < TYPE_TOTAL; ++type)
        typeCard[type] = typeCard[type] && !typeExclusive[type];
}

int Player::aiSelectFromKRV() {
    calculateCardType();
    const int value = OldAIDiscard(*this).tileValue();
    return static_cast<int>(std::ranges::find(hand, value, &Tile::value) - hand.begin());
}

// Decides whether the older computer player claims a discard: always to win, otherwise for a triplet, kan or run of what it
// collects. Stores the claim in `action`, where CANCEL stands for passing, and the way to make a run in `actionExt`.
void Player::aiCommandFromKRV(Tile current_discard) {
    action = ACTION::CANCEL;
    actionExt = 0;
    calculateCardType(); // sets `typeCard`, what the hand collects
    const int kind = current_discard.type();
    const int claimBits = kind >= 0 && kind < 34 ? waiting_list[kind] : 0;
    if (claimBits & kWinBit) {
        action = ACTION::AGARI;
        return;
    }
    const bool isOfCollectedSuit = (typeCard[TYPE_MAN] && kind < 9) || (typeCard[TYPE_SHO] && kind / 9 == 1) || (typeCard[TYPE_TON] && kind / 9 == 2);
    const bool wantsTriplet = typeCard[TYPE_PONGPONG] || isHonour(kind) || isOfCollectedSuit;
    if ((claimBits & kKanBit) && wantsTriplet)
        action = ACTION::KAN;
    else if ((claimBits & kPonBit) && wantsTriplet)
        action = ACTION::PON;
    else if ((claimBits & kChiBit) && isOfCollectedSuit) {
        const int ways = canChiWay(current_discard.value); // a combination of kChiWays, of which the first one is chosen
        for (const int way : kChiWays)
            if (ways & way) {
                action = ACTION::CHI;
                actionExt = way;
                break;
            }
    }
}
