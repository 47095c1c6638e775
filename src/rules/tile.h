// The vocabulary of the rules: one tile of the wall, one meld, one scored pattern, and the enumerations that
// stored games and messages carry as numbers.
#pragma once

#include "base/enum_names.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class MJ_TYPE : std::int32_t {
    None = -1, Korvane = 0, CANTON = 1, TAIWAN = 2, ZUNGJUNG = 3, JAPAN = 4, TW16 = 5, PONKAN = 6, CHINA = 7
};
ENUM_NAMES(MJ_TYPE, None, Korvane, CANTON, TAIWAN, ZUNGJUNG, JAPAN, TW16, PONKAN, CHINA)
// Those that can be played.
inline constexpr MJ_TYPE kVariants[] = {MJ_TYPE::Korvane, MJ_TYPE::CANTON, MJ_TYPE::TAIWAN, MJ_TYPE::ZUNGJUNG, MJ_TYPE::JAPAN, MJ_TYPE::TW16};
// The one of this name.
std::optional<MJ_TYPE> variantNamed(std::string_view name);
// These two play with hands of 17 tiles instead of 14.
constexpr bool isTaiwanese(MJ_TYPE type) { return type == MJ_TYPE::TAIWAN || type == MJ_TYPE::TW16; }
constexpr bool hasFlowers(MJ_TYPE type) { return type == MJ_TYPE::CANTON || isTaiwanese(type); }
enum class Meld : std::int32_t { Eye, Chi, Pon, Kan, Single };
ENUM_NAMES(Meld, Eye, Chi, Pon, Kan, Single)
enum class Suit : std::int32_t { Man, Sou, Pin, Char, Flower, Joker };
// A seat's answer to a discard or on its own turn; of competing claims the highest wins.
enum class ACTION : std::int32_t { UNKNOWN, CANCEL, CHI, PON, KAN, REACH, AGARI };
// What a seat may do, as bits.
inline constexpr int kChiBit = 1, kPonBit = 2, kKanBit = 4, kWinBit = 8, kReachBit = 16;
// The ways of a chi, as bits: the claimed tile is the highest of its run, the middle or the lowest.
inline constexpr int kChiWays[] = {1, 2, 4};
// From the claimed tile: where the run begins, and the two that it takes from the hand.
constexpr int chiStart(int way) { return way == 1 ? -2 : way == 2 ? -1 : 0; }
constexpr std::array<int, 2> chiTakes(int way) {
    return way == 1 ? std::array{-2, -1} : way == 2 ? std::array{-1, 1} : std::array{1, 2};
}
inline constexpr int kKeepsRedFive = 8; // the extension of a PON, and added to the way of a CHI
enum class PLAN : std::int32_t { UNKNOWN, MixMan, MixSou, MixPin, Toitoi, Thirteen, Sixteen };
ENUM_NAMES(PLAN, UNKNOWN, MixMan, MixSou, MixPin, Toitoi, Thirteen, Sixteen)

// A 1, a 9 or an honour: the kinds of the thirteen orphans, in their order.
inline constexpr int kOrphanKinds[13] = {0, 8, 9, 17, 18, 26, 27, 28, 29, 30, 31, 32, 33};

// One tile of the wall. `value` is its instance: four copies of each of the 34 kinds of play in a row, then the
// eight flowers, then jokers; -1 is no tile. The first copy of each five is red.
class Tile {
public:
    constexpr Tile() = default;
    constexpr explicit Tile(int x) : value(x) {}

    // The kind: 9 man, 9 sou, 9 pin, 4 winds, Red, Green, White, then the flowers and the joker.
    constexpr int type() const { return value < 0 ? -1 : value < 136 ? value / 4 : value < 144 ? value - 102 : 42; }
    constexpr Suit suit() const {
        if (value < 0)
            return Suit::Man;
        return value < 136 ? static_cast<Suit>(value / 36) : value < 144 ? Suit::Flower : Suit::Joker;
    }
    // 1 to 9, honours 1 to 7, flowers 0 to 7.
    constexpr int rank() const {
        if (value < 0)
            return 0;
        return value < 136 ? value % 36 / 4 + 1 : value < 144 ? value - 136 : 100;
    }

    constexpr bool isRed() const { return value == 16 || value == 52 || value == 88; }
    constexpr bool isYau() const { return isThirteen() && type() < 27; }
    constexpr bool isThirteen() const {
        return std::find(std::begin(kOrphanKinds), std::end(kOrphanKinds), type()) != std::end(kOrphanKinds);
    }
    // How much its rank helps a hand, for the computer player; 0 unless it is suited.
    constexpr int rankScore() const {
        constexpr int kScores[] = {0, 1, 2, 5, 3, 4, 3, 5, 2, 1};
        return value < 108 ? kScores[rank()] : 0;
    }
    // Its short text: 5m, 東, 春; 0m is no tile.
    std::string print() const;

    // Copies of one kind are equal. To find an instance, compare `value`.
    friend constexpr bool operator==(const Tile &a, const Tile &b) { return a.type() == b.type(); }
    // The order of sorted hands: by instance, so that kinds stand together, a red five first.
    static constexpr bool tileComparer(const Tile &a, const Tile &b) { return a.value < b.value; }

    bool isLock = false; // may not be discarded this turn
    std::int32_t value = -1;
    std::int32_t fan = -1; // what a hint shows for this tile as a wait; -1: nothing computed
};

// One meld of a seat, or one part of a winning hand's reading.
class Set {
public:
    Set() = default;
    Set(Meld m, bool s, Tile t, int f, bool isAddKan) : type(m), show(s), add_kan(isAddKan), from(f), start(t) {}

    // The kinds of its tiles.
    std::vector<std::int32_t> tile_type() const;
    // "[…] " concealed, "_…_ " shown.
    std::string print() const;

    Meld type = Meld::Eye;
    bool show = false; // exposed by a claim
    bool add_kan = false;
    std::int32_t from = 0; // the discarder as seen from the owner; 0: own tiles
    std::int32_t fromIndex = -1;
    Tile start; // the lowest tile of a run, the claimed one of a triplet
    std::vector<std::int32_t> index; // the real tiles in display order; none in a reading
};

// A scoring pattern found in a win. Names live in the pattern tables.
struct Pattern {
    std::string_view name;
    std::int32_t fan = 0;
    std::int32_t id = 0; // row of the variant's table, from 1

    friend bool operator==(const Pattern &a, const Pattern &b) { return a.id == b.id; }

    // Highest fan first, then by id: the order in which lists are shown.
    static bool patternComparer(const Pattern &a, const Pattern &b) {
        return a.fan != b.fan ? a.fan > b.fan : a.id < b.id;
    }
    static bool patternComparerJAP(const Pattern &a, const Pattern &b) { return a.id < b.id; }
};
