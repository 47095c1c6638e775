// Every way to read a complete hand, and the one that is paid.
#include "foundation/core/alt_debug.h"
#include "rules/seat.h"

#include <algorithm>

namespace {

// Tile instances in ascending order, so that copies stand together. Small enough to copy at every branch.
class SortedTiles {
public:
    explicit SortedTiles(const std::vector<Tile> &tiles) {
        for (const Tile &tile : tiles)
            values_[size_++] = tile.value;
        std::sort(values_.begin(), values_.begin() + size_);
    }

    int size() const { return size_; }
    int operator[](int place) const { return values_[place]; }
    int kind(int place) const { return values_[place] / 4; }

    int first(int kind) const {
        for (int place = 0; place < size_; ++place)
            if (this->kind(place) == kind)
                return place;
        return -1;
    }
    int last(int kind) const {
        for (int place = size_ - 1; place >= 0; --place)
            if (this->kind(place) == kind)
                return place;
        return -1;
    }

    template <class... Places>
    SortedTiles without(Places... places) const {
        SortedTiles rest;
        for (int place = 0; place < size_; ++place)
            if (((place != places) && ...))
                rest.values_[rest.size_++] = values_[place];
        return rest;
    }
    SortedTiles with(int value) const {
        SortedTiles more = *this;
        const auto end = more.values_.begin() + more.size_++;
        *end = value;
        std::rotate(std::upper_bound(more.values_.begin(), end, value), end, end + 1);
        return more;
    }

private:
    SortedTiles() = default;
    std::array<int, 20> values_{};
    int size_ = 0;
};

// Lists the readings of a complete hand in the seat's win_hand. Ordinary readings come first: the special shapes
// count only for a hand that has no other.
class Decomposition {
public:
    Decomposition(Seat &seat, bool test) : seat_(seat), hand_(seat.hand), test_(test) {}

    void run() {
        const bool taiwan = seat_.mj_type == MJ_TYPE::TAIWAN && hand_.size() == 17;
        for (int place = 0; place + 1 < hand_.size(); ++place) {
            const int kind = hand_.kind(place);
            if (hand_.kind(place + 1) != kind || (place > 0 && hand_.kind(place - 1) == kind))
                continue;
            part_[0] = {Meld::Eye, hand_[place]};
            const SortedTiles rest = hand_.without(place, place + 1);
            if (remove_set(rest, 1) || found())
                continue;
            if (!thirteenOrphans(rest, kind) && taiwan)
                sixteenUnrelated(rest, kind);
        }
        if (found())
            return;
        if (taiwan)
            pairs(1, true);
        else if (hand_.size() == 14 && seat_.rule->sevenPairs)
            pairs(0, seat_.rule->sevenPairsWithSamePair);
    }

private:
    struct Part {
        Meld type;
        int start;
    };

    bool found() const { return !seat_.win_hand.empty(); }

    WinningHand &list(int parts) {
        WinningHand &reading = seat_.win_hand.emplace_back();
        for (int i = 0; i < parts; ++i)
            reading.add_set(i, Set(part_[i].type, false, Tile(part_[i].start), 0, false));
        return reading;
    }

    static void log(const WinningHand &reading) {
        std::string sets;
        for (const Set &set : reading.sets())
            sets += set.print();
        AltDebug::Debug::Log("Winning Hand: ", sets, " --- ", 0);
    }

    // The lowest tile left opens a triplet or a run, so every reading is found once, triplets first.
    bool remove_set(const SortedTiles &temp, int num_set) {
        if (temp.size() == 0) {
            WinningHand &reading = list(num_set);
            if (!test_ && AltDebug::Debug::Enable)
                log(reading);
            for (const Set &meld : seat_.shown)
                reading.add_set(num_set++, meld);
            return true;
        }
        const int kind = temp.kind(0);
        bool any = false;
        if (temp.size() >= 3 && temp.kind(2) == kind) {
            part_[num_set] = {Meld::Pon, temp[0]};
            any = remove_set(temp.without(0, 1, 2), num_set + 1);
        }
        if (kind >= 27 || kind % 9 > 6)
            return any;
        const int second = temp.last(kind + 1), third = temp.last(kind + 2);
        if (second < 0 || third < 0)
            return any;
        part_[num_set] = {Meld::Chi, temp[0]};
        return remove_set(temp.without(0, second, third), num_set + 1) || any;
    }

    // One of each orphan and a second of one; with seventeen tiles also a triplet or a run.
    bool thirteenOrphans(SortedTiles rest, int eye) {
        int parts = 1;
        bool eyeIsOrphan = false;
        for (const int kind : kOrphanKinds) {
            if (kind == eye) {
                eyeIsOrphan = true;
                continue;
            }
            const int place = rest.first(kind);
            if (place < 0)
                return false;
            rest = rest.without(place);
            part_[parts++] = {Meld::Single, kind * 4};
        }
        if (!eyeIsOrphan)
            return false;
        if (hand_.size() == 14)
            list(parts);
        else if (!remove_set(rest, parts))
            return false;
        seat_.isThirteen = true;
        return true;
    }

    // Three tiles of each suit, each three ranks or more from the next, and all seven honours.
    void sixteenUnrelated(const SortedTiles &rest, int eye) {
        const SortedTiles tiles = rest.with(eye * 4);
        std::array<int, 4> inSuit{};
        for (int place = 0; place < tiles.size(); ++place)
            ++inSuit[tiles.kind(place) / 9];
        if (inSuit != std::array{3, 3, 3, 7})
            return;

        int parts = 1;
        for (int place = 0; place < tiles.size(); ++place) {
            const int kind = tiles.kind(place);
            const bool fits = place >= 9       ? kind == 27 + place - 9
                              : place % 3 == 0 ? kind % 9 <= 2
                                               : kind >= tiles.kind(place - 1) + 3;
            if (!fits)
                return;
            if (kind != eye)
                part_[parts++] = {Meld::Single, tiles[place]};
        }
        list(parts);
    }

    // Seven pairs and a number of triplets, nothing else.
    void pairs(int triplets, bool fourAreTwoPairs) {
        std::array<int, 34> count{};
        for (int place = 0; place < hand_.size(); ++place)
            ++count[hand_.kind(place)];

        int parts = 0;
        for (int kind = 0; kind < 34; ++kind) {
            if (count[kind] == 3)
                part_[parts++] = {Meld::Pon, kind * 4};
            else if (count[kind] == 2 || (count[kind] == 4 && fourAreTwoPairs))
                part_[parts++] = {Meld::Eye, kind * 4};
            if (count[kind] == 4 && fourAreTwoPairs)
                part_[parts++] = {Meld::Eye, kind * 4 + 2};
        }
        const auto end = part_.begin() + parts;
        const auto pons = std::count_if(part_.begin(), end, [](const Part &part) { return part.type == Meld::Pon; });
        if (pons == triplets && parts - pons == 7)
            list(parts);
    }

    Seat &seat_;
    const SortedTiles hand_;
    const bool test_;
    std::array<Part, 17> part_{}; // the reading under construction
};

} // namespace

std::vector<Tile> Seat::waits() {
    std::vector<Tile> found;
    if (size() % 3 != 1 || calcSyanten(-1) > 0) // a seat that has just drawn waits for nothing
        return found;
    for (int kind = 0; kind < 34; ++kind) {
        syanten.add(kind);
        if (syanten.count(*rule) == -1)
            found.emplace_back(kind * 4).fan = 0;
        syanten.remove(kind);
    }
    return found;
}

bool Seat::canWin(bool test, bool self, bool robbingKan) {
    canWinWithoutCountFan = calcSyanten(-1) == -1;
    if (!canWinWithoutCountFan)
        return false;
    robKan = robbingKan;
    win_hand.clear();
    Decomposition(*this, test).run();

    bool wins = false;
    for (WinningHand &reading : win_hand) {
        reading.self_pick = self;
        reading.winning_tile = Tile(hand.back().value);
        win_hand_update(reading, robbingKan);
        if (test)
            reading.first_discard = false;
        wins |= reading.countFan() >= fanNeed;
    }
    return wins;
}

void Seat::win_hand_update(WinningHand &win, bool robbingKan) const {
    win.mj_type = mj_type;
    win.shown_hand = shown;
    win.tiles = hand;
    win.flowers = flower;
    win.real_ready_hand = winning_waits;
    win.dora_list_show = dora_list_show;
    win.position = position;
    win.numRound = numRound;
    win.numDealer = numDealer;
    win.bao = bao;
    win.bao_jap = bao_jap;
    win.robbingKan = robbingKan;
    win.reached = reached;
    win.double_reach |= double_reach;
    win.ibatsu = ibatsu;
    win.from_deck_back = kanNumber;
    win.from_deck_back_flower = flowerNumber;
    win.first_discard = first_discard;
    win.last_tile = last_tile;
    win.someoneGotFlower = someoneGotFlower;
    win.menzen = isMenzen();
    if (mj_type != MJ_TYPE::TAIWAN)
        return;
    win.sea_tile_number = sea_tile_number;
    const int kind = win.winning_tile.type();
    win.lastShownTile = kind >= 0 && kind < 34 && sea_type_remain[kind] == 0 &&
                        std::count(hand.begin(), hand.end(), win.winning_tile) == 1;
}

void Seat::update_max_win_hand() {
    int best = -1;
    for (const WinningHand &reading : win_hand)
        if (reading.total_fan > best) {
            best = reading.total_fan;
            max_win_hand = reading;
        }
    max_win_hand.winningEffect = 0;
    for (int level = 0; level < 3; ++level) {
        AltDebug::Debug::Log("totalfan=", max_win_hand.total_fan);
        AltDebug::Debug::Log("winEffectFan[", level, "]=", rule->winEffectFan[level]);
        if (max_win_hand.total_fan >= rule->winEffectFan[level])
            max_win_hand.winningEffect = level;
    }
}
