// Syanten: counts how many useful tiles a hand still needs to become ready, which mahjong players call its shanten number: 0
// is a ready hand, which needs one more tile to win, and -1 is a complete one. Only the shape of the hand counts, not whether
// it scores enough.
//
// The computer players need this number thousands of times per decision, so it has to be fast: after a tile has been added or
// removed, only its suit is evaluated again.
#pragma once

#include "rules/kind_counts.h"
#include "rules/rule.h"
#include "rules/shape_table.h"
#include "rules/tile.h"

#include <array>
#include <vector>

class Syanten {
public:
    // Sets the concealed tiles of the hand; flowers and jokers are ignored. `sr`: how many tiles of each kind the seat has
    // not seen.
    void init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype);
    void add(int kind);
    void remove(int kind);
    int count34() const { return held_.tileCount(); }

    // Returns the shanten number of the hand, which must not be larger than the variant allows. For every three tiles that it is
    // smaller, the seat has a meld on the table, and then only ordinary hands (sets and a pair) are possible. A hand with five
    // tiles of a kind gets the worst number.
    int count(const Rule &rule);

private:
    // These functions lower `min_syanten` if the hand is closer to one of the forms that the variant knows.
    void scanNormal(int init_mentsu); // sets and a pair; `init_mentsu` is the number of melds
    void scanChiitoiKokushi(const Rule &rule); // seven pairs and thirteen orphans
    void scanNiguniguKokushiBuda(); // the forms of TAIWAN: seven pairs and a triplet, thirteen orphans and a set, sixteen unrelated
    int sixteenUnrelated() const;
    int thirteenWithMeld() const;

    // Suit 3 stands for the honours.
    const ShapeRow &row(int suit) const { return suit == 3 ? table_->honours(held_.honourKey()) : table_->suit(held_.suitKey(suit)); }
    const ShapeRow &halfRow(std::size_t half); // half 0 is man and sou, half 1 is pin and the honours
    const ShapeRow &rowWithout(int suit); // of the other three suits
    void suitChanged(int suit);

    KindCounts held_;
    MJ_TYPE mj_type_ = MJ_TYPE::Korvane;
    int maxHand_ = 14, min_syanten = 8;
    std::array<int, 34> unseen_{}; // only set in TAIWAN

    // Rows that have been joined before and can be used again.
    std::array<ShapeRow, 2> halfRows_{};
    std::array<ShapeRow, 4> rowsWithout_{};
    unsigned validRows_ = 0; // bits 0 to 3 for `rowsWithout_`, bits 4 and 5 for `halfRows_`
    int lastChangedSuit_ = -1; // -1 for a new hand
    ShapeTable *table_ = &ShapeTable::get();
};
