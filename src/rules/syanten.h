// Counts how many exchanges a concealed hand still needs: -1 complete, 0 ready. A seat sets it up once for a hand and
// may then add and remove single tiles: only the suit that changed is looked at again.
// Tiles that are not of the 34 kinds are ignored; a fifth copy of a kind never completes a shape.
#pragma once

#include "rules/rule.h"
#include "rules/shape_table.h"
#include "rules/tile.h"

#include <array>
#include <cstdint>
#include <vector>

class Syanten {
public:
    // `sr`: copies of each kind that the seat has not seen.
    void init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype);
    void add(int kind);
    void remove(int kind);
    int count34() const { return tiles_; }
    int copies(int kind) const;

    // The whole answer: every form that the variant knows, the special ones for concealed hands only. The hand must not
    // hold more tiles than the variant allows.
    int count(const Rule &rule);

    // --- The forms one by one; each lowers min_syanten.
    void scanNormal(int init_mentsu); // sets and a pair, some of the sets shown already
    void scanChiitoiKokushi(const Rule &rule); // seven pairs, where the rules have them, and thirteen orphans
    void scanNiguniguKokushiBuda(); // of TAIWAN: seven pairs with a triplet, thirteen orphans with a set, sixteen unrelated

    int min_syanten = 8;

private:
    using Kinds = std::uint64_t; // a bit for each kind

    // Kinds of which there are at least so many copies.
    Kinds one() const { return bits_[0] | bits_[1] | bits_[2]; }
    Kinds two() const { return bits_[1] | bits_[2]; }
    Kinds three() const { return (bits_[0] & bits_[1]) | bits_[2]; }
    Kinds four() const { return bits_[2]; }
    Kinds five() const { return bits_[2] & (bits_[0] | bits_[1]); }

    const ShapeRow &row(int suit) const;
    const ShapeRow &others(int suit); // the other three suits joined
    int sixteenUnrelated() const;
    int thirteenWithMeld() const;

    MJ_TYPE mj_type_ = MJ_TYPE::Korvane;
    int maxHand_ = 14, tiles_ = 0;
    std::array<Kinds, 3> bits_{}; // the copies of each kind as a number in binary, one digit in each
    std::array<ShapeRow, 4> others_{};
    unsigned othersKnown_ = 0;
    int changed_ = 0;   // the suit that changed last
    Kinds allSeen_ = 0; // kinds of which the seat has seen every copy
    ShapeTable *table_ = &ShapeTable::get();
};
