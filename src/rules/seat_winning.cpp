// Seat: finds all ways to divide a winning hand into sets, and chooses the best one.
#include "foundation/core/alt_debug.h"
#include "rules/seat.h"

#include <algorithm>

namespace {

// The values of tiles in ascending order, so that tiles of a kind are neighbours. It is copied at every step of the search and
// therefore needs no heap memory.
class SortedTiles {
public:
    explicit SortedTiles(const std::vector<Tile> &tiles) {
        for (const Tile &tile : tiles)
            values_[size_++] = tile.value;
        std::sort(values_.begin(), values_.begin() + size_);
    }

    int size() const { return size_; }
    int operator[](int index) const { return values_[index]; }
    int kind(int index) const { return values_[index] / 4; }

    // These return the index of the first or last tile of a kind, or -1.
    int findFirst(int kind) const {
        for (int i = 0; i < size_; ++i)
            if (this->kind(i) == kind)
                return i;
        return -1;
    }
    int findLast(int kind) const {
        for (int i = size_ - 1; i >= 0; --i)
            if (this->kind(i) == kind)
                return i;
        return -1;
    }

    template <class... Indexes>
    SortedTiles without(Indexes... indexes) const {
        SortedTiles result;
        for (int i = 0; i < size_; ++i)
            if (((i != indexes) && ...))
                result.values_[result.size_++] = values_[i];
        return result;
    }
    SortedTiles with(int value) const {
        SortedTiles result = *this;
        const auto end = result.values_.begin() + result.size_++;
        *end = value;
        std::rotate(std::upper_bound(result.values_.begin(), end, value), end, end + 1);
        return result;
    }

private:
    SortedTiles() = default;
    std::array<int, 20> values_{};
    int size_ = 0;
};

// Finds all ways to divide a complete hand into sets and adds them to the seat's win_hand. Special hands, such as seven pairs,
// only count if the hand cannot be divided into runs, triplets and one pair.
class HandDivider {
public:
    HandDivider(Seat &seat, bool test) : seat_(seat), hand_(seat.hand), test_(test) {}

    // Tries each kind of which the hand holds two tiles as the pair.
    void run() {
        const bool isTaiwanHand = seat_.mj_type == MJ_TYPE::TAIWAN && hand_.size() == 17;
        for (int i = 0; i + 1 < hand_.size(); ++i) {
            const int kind = hand_.kind(i);
            const bool isFirstOfKind = i == 0 || hand_.kind(i - 1) != kind;
            if (hand_.kind(i + 1) != kind || !isFirstOfKind)
                continue;
            sets_[0] = {Meld::Eye, hand_[i]};
            const SortedTiles rest = hand_.without(i, i + 1);
            if (remove_set(rest, 1) || hasResult())
                continue;
            if (!addThirteenOrphans(rest, kind) && isTaiwanHand)
                addSixteenUnrelated(rest, kind);
        }
        if (hasResult())
            return;
        if (isTaiwanHand)
            addSevenPairs(1, true);
        else if (hand_.size() == 14 && seat_.rule->sevenPairs)
            addSevenPairs(0, seat_.rule->sevenPairsWithSamePair);
    }

private:
    struct SetStart {
        Meld type;
        int firstTile;
    };

    bool hasResult() const { return !seat_.win_hand.empty(); }

    // Adds a winning hand with the first `setCount` sets of sets_.
    WinningHand &addResult(int setCount) {
        WinningHand &result = seat_.win_hand.emplace_back();
        for (int i = 0; i < setCount; ++i)
            result.add_set(i, Set(sets_[i].type, false, Tile(sets_[i].firstTile), 0, false));
        return result;
    }

    static void log(const WinningHand &hand) {
        std::string sets;
        for (const Set &set : hand.sets())
            sets += set.print();
        AltDebug::Debug::Log("Winning Hand: ", sets, " --- ", 0);
    }

    // Divides the remaining tiles into runs and triplets in all possible ways, by removing one set after the other. `setCount`
    // sets have been found already. The lowest tile always starts the next set, so that no result comes twice. Returns whether
    // there is a result.
    bool remove_set(const SortedTiles &rest, int setCount) {
        if (rest.size() == 0) {
            WinningHand &result = addResult(setCount);
            if (!test_ && AltDebug::Debug::Enable)
                log(result);
            for (const Set &meld : seat_.shown)
                result.add_set(setCount++, meld);
            return true;
        }
        const int kind = rest.kind(0);
        bool isPossible = false;
        if (rest.size() >= 3 && rest.kind(2) == kind) {
            sets_[setCount] = {Meld::Pon, rest[0]};
            isPossible = remove_set(rest.without(0, 1, 2), setCount + 1);
        }
        const bool canStartRun = kind < 27 && kind % 9 <= 6;
        if (!canStartRun)
            return isPossible;
        const int second = rest.findLast(kind + 1), third = rest.findLast(kind + 2);
        if (second < 0 || third < 0)
            return isPossible;
        sets_[setCount] = {Meld::Chi, rest[0]};
        return remove_set(rest.without(0, second, third), setCount + 1) || isPossible;
    }

    // Thirteen orphans are one tile of each orphan kind and a second one of any of them. A hand of 17 tiles also needs a run or a
    // triplet.
    bool addThirteenOrphans(SortedTiles rest, int pairKind) {
        int setCount = 1;
        bool isPairOrphan = false;
        for (const int kind : kOrphanKinds) {
            if (kind == pairKind) {
                isPairOrphan = true;
                continue;
            }
            const int index = rest.findFirst(kind);
            if (index < 0)
                return false;
            rest = rest.without(index);
            sets_[setCount++] = {Meld::Single, firstTileOf(kind)};
        }
        if (!isPairOrphan)
            return false;
        if (hand_.size() == 14)
            addResult(setCount);
        else if (!remove_set(rest, setCount))
            return false;
        seat_.isThirteen = true;
        return true;
    }

    // Sixteen unrelated tiles are all seven honours and three tiles of each suit, whose ranks are at least three apart. One of
    // the sixteen tiles is there twice.
    void addSixteenUnrelated(const SortedTiles &rest, int pairKind) {
        const SortedTiles tiles = rest.with(pairKind * 4);
        std::array<int, 4> tilesInSuit{};
        for (int i = 0; i < tiles.size(); ++i)
            ++tilesInSuit[tiles.kind(i) / 9];
        if (tilesInSuit != std::array{3, 3, 3, 7})
            return;

        int setCount = 1;
        for (int i = 0; i < tiles.size(); ++i) {
            const int kind = tiles.kind(i);
            const bool isHonour = i >= 9, isFirstOfSuit = i % 3 == 0;
            const bool isUnrelated = isHonour        ? kind == 27 + i - 9
                                     : isFirstOfSuit ? kind % 9 <= 2
                                                     : kind >= tiles.kind(i - 1) + 3;
            if (!isUnrelated)
                return;
            if (kind != pairKind)
                sets_[setCount++] = {Meld::Single, tiles[i]};
        }
        addResult(setCount);
    }

    // Adds the hand if it consists of seven pairs and the given number of triplets.
    void addSevenPairs(int tripletCount, bool fourAreTwoPairs) {
        std::array<int, 34> tileCounts{};
        for (int i = 0; i < hand_.size(); ++i)
            ++tileCounts[hand_.kind(i)];

        int setCount = 0;
        for (int kind = 0; kind < 34; ++kind) {
            if (tileCounts[kind] == 3)
                sets_[setCount++] = {Meld::Pon, firstTileOf(kind)};
            else if (tileCounts[kind] == 2 || (tileCounts[kind] == 4 && fourAreTwoPairs))
                sets_[setCount++] = {Meld::Eye, firstTileOf(kind)};
            if (tileCounts[kind] == 4 && fourAreTwoPairs)
                sets_[setCount++] = {Meld::Eye, firstTileOf(kind) + 2};
        }
        const auto end = sets_.begin() + setCount;
        const auto triplets = std::count_if(sets_.begin(), end, [](const SetStart &set) { return set.type == Meld::Pon; });
        if (triplets == tripletCount && setCount - triplets == 7)
            addResult(setCount);
    }

    Seat &seat_;
    const SortedTiles hand_;
    const bool test_;
    std::array<SetStart, 17> sets_{}; // the sets found so far
};

} // namespace

// Returns one tile of each kind that would complete the hand, even if the win had too little value. Tries them all out with
// `syanten`, which counts how many tiles a hand is away from being ready: -1 means that it is complete.
std::vector<Tile> Seat::waits() {
    std::vector<Tile> result;
    const bool hasToDiscard = size() % 3 != 1; // before the seat can wait for another tile
    if (hasToDiscard)
        return result;
    if (const int tilesToReady = calcSyanten(); tilesToReady > 0) // also passes the hand to `syanten`
        return result;
    for (int kind = 0; kind < 34; ++kind) {
        syanten.add(kind);
        const bool isComplete = syanten.count(*rule) == -1;
        if (isComplete)
            result.emplace_back(firstTileOf(kind)).fan = 0; // the value of the win is not known yet
        syanten.remove(kind);
    }
    return result;
}

// Returns whether the hand wins with its last tile: it must be complete, and its patterns must be worth enough (`fanNeed`). A
// hand can often be divided into sets in several ways, which score differently. All of them are stored in `win_hand`. `test`
// means that the seat does not declare the win yet, `self` that it drew the tile itself.
bool Seat::canWin(bool test, bool self, bool robbingKan) {
    canWinWithoutCountFan = calcSyanten() == -1; // the hand is complete
    if (!canWinWithoutCountFan)
        return false;
    robKan = robbingKan;
    win_hand.clear();
    HandDivider(*this, test).run();

    bool wins = false;
    for (WinningHand &win : win_hand) {
        win.self_pick = self;
        win.winning_tile = Tile(hand.back().value);
        win_hand_update(win, robbingKan); // copies what the patterns depend on, such as melds and winds
        if (test)
            win.first_discard = false; // patterns for a win before the first discard only count when it is declared
        wins |= win.countFan() >= fanNeed;
    }
    return wins;
}

// Copies everything about the seat that can change the score of a winning hand into it.
void Seat::win_hand_update(WinningHand &win, bool robbingKan) const {
    win.mj_type = mj_type;
    win.shown_hand = shown;
    win.tiles = hand;
    win.flowers = flower;
    win.real_ready_hand = winning_waits; // the tiles that would have won before the last one came
    win.dora_list_show = dora_list_show;
    win.position = position;
    win.numRound = numRound;
    win.numDealer = numDealer;
    win.bao = bao; // who pays for the win, if one seat does
    win.bao_jap = bao_jap; // JAPAN: counts for each seat how far it is liable
    win.robbingKan = robbingKan;
    win.reached = reached;
    win.double_reach = double_reach; // declared a ready hand with its first discard
    win.ibatsu = ibatsu;            // won soon after declaring a ready hand
    win.from_deck_back = kanNumber; // replacement tiles, which come from the back of the wall
    win.from_deck_back_flower = flowerNumber;
    win.first_discard = first_discard;
    win.last_tile = last_tile;
    win.someoneGotFlower = someoneGotFlower;
    win.menzen = isMenzen(); // whether the hand is concealed
    if (mj_type != MJ_TYPE::TAIWAN)
        return;
    win.sea_tile_number = sea_tile_number; // discards on the table
    // Whether the winning tile is the last copy of its kind: the seat has now seen all four, and holds only this one.
    const int kind = win.winning_tile.type();
    const bool hasSeenAllCopies = kind >= 0 && kind < 34 && sea_type_remain[kind] == 0;
    win.lastShownTile = hasSeenAllCopies && std::count(hand.begin(), hand.end(), win.winning_tile) == 1;
}

// A complete hand can often be divided into sets in several ways, which are all in `win_hand`. Chooses the one with the highest
// score (`total_fan`), and how the win is celebrated: the higher the score, the bigger the effect, from 0 to 2.
void Seat::update_max_win_hand() {
    int maxFan = -1;
    for (const WinningHand &win : win_hand)
        if (win.total_fan > maxFan) {
            maxFan = win.total_fan;
            max_win_hand = win;
        }
    max_win_hand.winningEffect = 0;
    for (int level = 0; level < 3; ++level) {
        AltDebug::Debug::Log("totalfan=", max_win_hand.total_fan);
        AltDebug::Debug::Log("winEffectFan[", level, "]=", rule->winEffectFan[level]);
        if (max_win_hand.total_fan >= rule->winEffectFan[level])
            max_win_hand.winningEffect = level;
    }
}
