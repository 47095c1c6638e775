// Counts how many exchanges a concealed hand still needs: -1 complete, 0 ready. A seat sets it up once for a hand and
// may then add and remove single tiles: only the suit that changed is looked at again.
// Tiles that are not of the 34 kinds are ignored; a hand with a fifth copy of a kind is as far from complete as can be.
#pragma once

#include "rules/rule.h"
#include "rules/shape_table.h"
#include "rules/tile.h"
#include "rules/tile_sums.h"

#include <array>
#include <vector>

class Syanten {
public:
    // `sr`: copies of each kind that the seat has not seen.
    void init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype);
    void add(int kind);
    void remove(int kind);
    int count34() const { return held_.tiles(); }

    // The answer: every form that the variant knows, the special ones for concealed hands only. The hand must not hold
    // more tiles than the variant allows.
    int count(const Rule &rule);

private:
    // The forms one by one; each lowers min_syanten.
    void scanNormal(int init_mentsu); // sets and a pair, some of the sets shown already
    void scanChiitoiKokushi(const Rule &rule); // seven pairs, where the rules have them, and thirteen orphans
    void scanNiguniguKokushiBuda(); // of TAIWAN: seven pairs with a triplet, thirteen orphans with a set, sixteen unrelated
    int sixteenUnrelated() const;
    int thirteenWithMeld() const;

    const ShapeRow &row(int suit) const { return suit == 3 ? table_->honours(held_.honourKey()) : table_->suit(held_.suitKey(suit)); }
    const ShapeRow &half(std::size_t which); // man with sou, pin with the honours
    const ShapeRow &others(int suit); // all but one suit
    void changed(int suit);

    TileSums held_;
    MJ_TYPE mj_type_ = MJ_TYPE::Korvane;
    int maxHand_ = 14, min_syanten = 8;
    std::array<ShapeRow, 2> halves_{};
    std::array<ShapeRow, 4> others_{};
    unsigned known_ = 0; // a bit for each of the others, then for the halves
    int changed_ = -1;   // the suit that changed last; -1: a new hand
    std::array<int, 34> unseen_{}; // kept in TAIWAN only
    ShapeTable *table_ = &ShapeTable::get();
};
