// Counts how many exchanges a concealed hand still needs: -1 complete, 0 ready. Each seat owns one and uses it in
// this order: init, count34, at most one of the special scans, removeJihai, scanNormal, then min_syanten.
// Tiles that are not of the 34 kinds are ignored; a fifth copy of a kind never completes a shape.
#pragma once

#include "rules/rule.h"
#include "rules/tile.h"

#include <array>
#include <vector>

class Syanten {
public:
    void init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype);
    int count34() const;
    // Seven pairs, where the rules have them, and thirteen orphans.
    void scanChiitoiKokushi(const Rule &rule);
    // The larger Taiwanese variant's seven pairs with a triplet, thirteen orphans with a set, sixteen unrelated.
    void scanNiguniguKokushiBuda();
    void removeJihai(int nc);
    void scanNormal(int init_mentsu);

    int min_syanten = 8;

private:
    MJ_TYPE mj_type_ = MJ_TYPE::Korvane;
    int maxHand_ = 14;
    std::array<int, 34> c_{}, sea_remain_{};
};
