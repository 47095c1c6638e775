// The shanten counter as a plain search over every way to use each tile: slow, and the judge of the fast one.
#pragma once

#include "rules/rule.h"
#include "rules/tile.h"

#include <array>
#include <vector>

class LiteralSyanten {
public:
    static int count(const std::vector<Tile> &hand, const std::array<int, 34> &unseen, const Rule &rule);

private:
    void init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype);
    int count34() const;
    // Seven pairs, where the rules have them, and thirteen orphans.
    void scanChiitoiKokushi(const Rule &rule);
    // The larger Taiwanese variant's seven pairs with a triplet, thirteen orphans with a set, sixteen unrelated.
    void scanNiguniguKokushiBuda();
    void removeJihai(int nc);
    void scanNormal(int init_mentsu);
    void run(int depth);
    void runSingle(int k);
    void runPair(int k);
    void runTriplet(int k);
    void runFour(int k);
    // Takes a group at k, does what follows, and puts its tiles back.
    enum class Group { Single, Pair, Triplet, Run, Adjacent, Gapped };
    template <class Then>
    void with(Group group, int k, Then then);
    void with(Group group, int k, int next);
    void updateResult();
    int check_13_mentsu() const;
    int sixteenUnrelated() const;
    int thirteenWithMeld();

    // Reads as 0 beyond the suit's end, so that no run leaves its suit.
    int next(int k, int by) const { return k % 9 + by < 9 ? c_[k + by] : 0; }

    int min_syanten = 8;
    MJ_TYPE mj_type_ = MJ_TYPE::Korvane;
    int maxHand_ = 14;
    std::array<int, 34> c_{}, sea_remain_{}; // held and unseen copies by kind
    int n_mentsu_ = 0, n_tatsu_ = 0, n_toitsu_ = 0; // sets, sets that lack one tile, and pairs on the current path
    int n_jidahai_ = 0; // honours of which the hand holds all four copies
    unsigned f_n4_ = 0, f_koritsu_ = 0; // kinds with four copies, kinds left over; bit 27 for all honours
};
