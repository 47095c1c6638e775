#include "rules/patterns_counter.h"

#include "foundation/core/alt_debug.h"

namespace {

// Returns whether the winning tile may have completed this set. It never completes a kan, which is declared before a win.
bool canContainWinningTile(const Set &set, const Tile &winningTile) {
    switch (set.type) {
    case Meld::Eye:
    case Meld::Pon:
    case Meld::Single:
        return set.start == winningTile;
    case Meld::Chi: {
        const int offset = winningTile.rank() - set.start.rank();
        return set.start.suit() == winningTile.suit() && offset >= 0 && offset <= 2;
    }
    default:
        return false;
    }
}

} // namespace

// Finds the sets that the winning tile may have completed: in a hand with 456 and 66, a 6 can have completed the run or the pair.
// Stores their indexes, at most four.
CompletedSetCandidates::CompletedSetCandidates(WinningHand &hand) : hand_(hand) {
    const auto concealedSets = hand.concealedSets();
    for (std::size_t i = 0; i < concealedSets.size() && count_ < 4; ++i)
        if (canContainWinningTile(concealedSets[i], hand.winning_tile))
            setIndexes_[count_++] = static_cast<int>(i);
    if (empty()) {
        // The caller has set a winning tile that the hand does not contain. A tile of the hand takes its place.
        AltDebug::Debug::LogError("It should not be here!!!!!!!!!!!!!!!!!!!!!!!!!!");
        hand.winning_tile = hand.set[0].start;
    }
}

// Assumes that the winning tile completed this set. If another seat discarded the tile, the set is no longer concealed.
Set &CompletedSetCandidates::select(int index) {
    Set &completedSet = hand_.set[setIndexes_[index]];
    if (!hand_.self_pick) {
        for (Set &set : hand_.concealedSets())
            set.show = false;
        completedSet.show = true;
    }
    return completedSet;
}

bool isNarrowWait(const Set &run, const Tile &winningTile) {
    if (run.type != Meld::Chi)
        return false;
    const int offset = winningTile.rank() - run.start.rank();
    return offset == 1 || (run.start.rank() == 1 && offset == 2) || (run.start.rank() == 7 && offset == 0);
}

std::array<int, 10> countRanks(const WinningHand &hand) {
    std::array<int, 10> counts{};
    for (const Tile &tile : hand.tiles)
        ++counts[tile.rank()];
    return counts;
}

bool hasNineGates(const WinningHand &hand, int ignoredRank) {
    std::array<int, 10> counts = countRanks(hand);
    --counts[ignoredRank];
    return counts[1] >= 3 && counts[9] >= 3 && std::all_of(&counts[2], &counts[9], [](int count) { return count >= 1; });
}

// Each seat has one of the four seasons and one of the four plants as its own flowers.
int countSeatFlowers(const WinningHand &hand) {
    return static_cast<int>(std::count_if(hand.flowers.begin(), hand.flowers.end(), [&](const Tile &flower) {
        return flower.rank() % 4 == hand.position;
    }));
}

bool hasFlowerSet(const WinningHand &hand) {
    const auto seasons = std::count_if(hand.flowers.begin(), hand.flowers.end(),
                                       [](const Tile &flower) { return flower.rank() < 4; });
    const auto plants = hand.flowers.size() - seasons;
    return seasons == 4 || plants == 4;
}

bool isDealerInvolved(const WinningHand &hand) {
    return hand.position == 0 || (!hand.self_pick && hand.get_bao() == 0);
}
