#include "rules/patterns_counter.h"

#include "foundation/core/alt_debug.h"

namespace {

bool mayHoldWinningTile(const Set &set, const Tile &winning) {
    switch (set.type) {
    case Meld::Eye:
    case Meld::Pon:
    case Meld::Single:
        return set.start == winning;
    case Meld::Chi: {
        const int place = winning.rank() - set.start.rank();
        return set.start.suit() == winning.suit() && place >= 0 && place <= 2;
    }
    default:
        return false;
    }
}

} // namespace

CompletedSets::CompletedSets(WinningHand &hand) : hand_(hand) {
    const auto own = hand.ownParts();
    for (std::size_t slot = 0; slot < own.size() && count_ < 4; ++slot)
        if (mayHoldWinningTile(own[slot], hand.winning_tile))
            slot_[count_++] = static_cast<int>(slot);
    if (none()) {
        AltDebug::Debug::LogError("It should not be here!!!!!!!!!!!!!!!!!!!!!!!!!!");
        hand.winning_tile = hand.set[0].start;
    }
}

Set &CompletedSets::choose(int index) {
    Set &completed = hand_.set[slot_[index]];
    if (!hand_.self_pick) {
        for (Set &set : hand_.ownParts())
            set.show = false;
        completed.show = true;
    }
    return completed;
}

bool isNarrowWait(const Set &run, const Tile &winning) {
    if (run.type != Meld::Chi)
        return false;
    const int place = winning.rank() - run.start.rank();
    return place == 1 || (run.start.rank() == 1 && place == 2) || (run.start.rank() == 7 && place == 0);
}

std::array<int, 10> ranksHeld(const WinningHand &hand) {
    std::array<int, 10> held{};
    for (const Tile &tile : hand.tiles)
        ++held[tile.rank()];
    return held;
}

bool holdsNineGates(const WinningHand &hand, int without) {
    std::array<int, 10> held = ranksHeld(hand);
    --held[without];
    return held[1] >= 3 && held[9] >= 3 && std::all_of(&held[2], &held[9], [](int count) { return count >= 1; });
}

int ownFlowers(const WinningHand &hand) {
    return static_cast<int>(std::count_if(hand.flowers.begin(), hand.flowers.end(), [&](const Tile &flower) {
        return flower.rank() % 4 == hand.position;
    }));
}

bool hasFlowerSet(const WinningHand &hand) {
    const auto ofFirstSet = std::count_if(hand.flowers.begin(), hand.flowers.end(),
                                          [](const Tile &flower) { return flower.rank() < 4; });
    return ofFirstSet == 4 || hand.flowers.size() - ofFirstSet == 4;
}

bool dealerPaysOrWins(const WinningHand &hand) {
    return hand.position == 0 || (!hand.self_pick && hand.get_bao() == 0);
}
