// KindCounts: how many tiles of each of the 34 kinds a hand holds. The numbers are packed into four machine words, so that
// adding a tile takes four additions and a question about all kinds takes a few bit operations. Used by Syanten only, where
// speed matters.
#pragma once

#include "rules/shape_table.h"

#include <array>
#include <bit>
#include <cstdint>

// A set of kinds. Each kind has a bit, and the bits are three places apart, like the numbers in KindCounts. `low` contains man
// and sou, `high` pin and the honours.
struct KindSet {
    std::uint64_t low = 0, high = 0;

    constexpr KindSet() = default;
    constexpr KindSet(std::uint64_t l, std::uint64_t h) : low(l), high(h) {}
    template <class List>
    constexpr explicit KindSet(const List &kinds) {
        for (const int kind : kinds)
            (kind < 18 ? low : high) |= std::uint64_t{1} << 3 * (kind % 18);
    }

    explicit operator bool() const { return (low | high) != 0; }
    friend KindSet operator&(KindSet a, KindSet b) { return {a.low & b.low, a.high & b.high}; }
    friend KindSet operator|(KindSet a, KindSet b) { return {a.low | b.low, a.high | b.high}; }
    KindSet operator~() const { return {~low, ~high}; }
    int size() const { return std::popcount(low) + std::popcount(high); }
    KindSet without(KindSet other) const { return *this & ~other; }
    KindSet lowest() const { return low ? KindSet{low & -low, 0} : KindSet{0, high & -high}; }

    // Returns the kinds for which this set contains the kind that is `steps` higher. That kind can belong to the next suit, so
    // callers only use the result for kinds from which a run can start.
    KindSet shiftedDown(int steps) const { return {low >> 3 * steps, high >> 3 * steps}; }

    // Returns the ranks of one suit as a bit mask, starting with rank 1. `suit` is 3 for the honours.
    unsigned ranks(int suit) const {
        // The nine bits are three places apart. First each group of three is moved together, then the groups.
        const std::uint64_t spread = (suit < 2 ? low : high) >> 27 * (suit & 1) & 0111111111;
        const std::uint64_t groupsOfThree = (spread | spread >> 2 | spread >> 4) & 0007007007;
        return (groupsOfThree | groupsOfThree >> 6 | groupsOfThree >> 12) & 0x1ff;
    }
};

class KindCounts {
public:
    void add(int kind) {
        for (std::size_t i = 0; i < 4; ++i)
            words_[i] += kOneTile[kind][i];
    }
    void remove(int kind) {
        for (std::size_t i = 0; i < 4; ++i)
            words_[i] -= kOneTile[kind][i];
    }

    int tileCount() const { return static_cast<int>(words_[1] >> kTileCountShift); }
    // Keys for ShapeTable.
    int suitKey(int suit) const { return static_cast<int>(words_[0] >> ShapeTable::kSuitBits * suit & ((1 << ShapeTable::kSuitBits) - 1)); }
    int honourKey() const { return static_cast<int>(words_[1] & ((1 << ShapeTable::kHonourBits) - 1)); }

    // Return the kinds of which the hand holds at least so many tiles.
    KindSet atLeastOne() const { return binaryDigit(0) | binaryDigit(1) | binaryDigit(2); }
    KindSet atLeastTwo() const { return binaryDigit(1) | binaryDigit(2); }
    KindSet atLeastThree() const { return (binaryDigit(0) & binaryDigit(1)) | binaryDigit(2); }
    KindSet atLeastFour() const { return binaryDigit(2); }
    KindSet atLeastFive() const { return binaryDigit(2) & (binaryDigit(0) | binaryDigit(1)); }

private:
    using Words = std::array<std::uint64_t, 4>;
    static constexpr int kTileCountShift = 32;

    // What one tile adds to the words. Word 0 contains the keys of the three suits, word 1 the key of the honours and the
    // number of tiles. Words 2 and 3 contain the number of tiles of each kind, in three bits.
    static constexpr std::array<Words, 34> kOneTile = [] {
        std::array<Words, 34> all{};
        for (std::size_t kind = 0; kind < 34; ++kind) {
            const auto key = static_cast<std::uint64_t>(ShapeTable::kPowers[kind % 9]);
            all[kind][0] = kind < 27 ? key << ShapeTable::kSuitBits * (kind / 9) : 0;
            all[kind][1] = (std::uint64_t{1} << kTileCountShift) + (kind < 27 ? 0 : key);
            all[kind][kind < 18 ? 2 : 3] = std::uint64_t{1} << 3 * (kind % 18);
        }
        return all;
    }();

    // Returns the kinds whose number of tiles has this binary digit.
    KindSet binaryDigit(int digit) const {
        constexpr std::uint64_t kLowestDigits = 0111111111111111111;
        return {words_[2] >> digit & kLowestDigits, words_[3] >> digit & kLowestDigits};
    }

    Words words_{};
};
