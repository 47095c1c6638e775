#include "tests/rules/literal_syanten.h"

#include <algorithm>
#include <numeric>

namespace {

// Three ranks of a suit that lie three or more apart.
constexpr int kUnrelated[10][3] = {{1, 4, 7}, {1, 4, 8}, {1, 4, 9}, {1, 5, 8}, {1, 5, 9},
                                   {1, 6, 9}, {2, 5, 8}, {2, 5, 9}, {2, 6, 9}, {3, 6, 9}};
constexpr unsigned kHonours = 1u << 27;

int orphansHeld(const std::array<int, 34> &c, int copies) {
    return static_cast<int>(std::count_if(std::begin(kOrphanKinds), std::end(kOrphanKinds),
                                          [&](int kind) { return c[kind] >= copies; }));
}

int pairsHeld(const std::array<int, 34> &c) {
    return std::accumulate(c.begin(), c.end(), 0, [](int sum, int count) { return sum + count / 2; });
}

} // namespace

int LiteralSyanten::count(const std::vector<Tile> &hand, const std::array<int, 34> &unseen, const Rule &rule) {
    LiteralSyanten counter;
    counter.init(hand, unseen, rule.mj_type);
    const int tiles = counter.count34();
    if (tiles >= counter.maxHand_ - 1) {
        if (rule.mj_type == MJ_TYPE::TAIWAN)
            counter.scanNiguniguKokushiBuda();
        else if (counter.maxHand_ == 14)
            counter.scanChiitoiKokushi(rule);
    }
    counter.removeJihai(tiles);
    counter.scanNormal((counter.maxHand_ - tiles) / 3);
    return counter.min_syanten;
}

void LiteralSyanten::init(const std::vector<Tile> &t, const std::array<int, 34> &sr, MJ_TYPE mjtype) {
    *this = {};
    mj_type_ = mjtype;
    sea_remain_ = sr;
    if (isTaiwanese(mjtype)) {
        maxHand_ = 17;
        min_syanten = 10;
    }
    for (const Tile &tile : t)
        if (const int kind = tile.type(); kind >= 0 && kind < 34)
            ++c_[kind];
}

int LiteralSyanten::count34() const { return std::accumulate(c_.begin(), c_.end(), 0); }

void LiteralSyanten::scanChiitoiKokushi(const Rule &rule) {
    if (std::ranges::any_of(c_, [](int count) { return count > 4; }))
        return;
    if (rule.sevenPairs) {
        const auto kinds = static_cast<int>(std::ranges::count_if(c_, [](int count) { return count >= 1; }));
        const auto pairs = static_cast<int>(std::ranges::count_if(c_, [](int count) { return count >= 2; }));
        const int needed = rule.sevenPairsWithSamePair ? 6 - pairsHeld(c_) : 6 - pairs + std::max(0, 7 - kinds);
        min_syanten = std::min(min_syanten, needed);
    }
    if (mj_type_ >= MJ_TYPE::Korvane && mj_type_ <= MJ_TYPE::JAPAN && mj_type_ != MJ_TYPE::TAIWAN)
        min_syanten = std::min(min_syanten, 13 - orphansHeld(c_, 1) - (orphansHeld(c_, 2) > 0));
}

void LiteralSyanten::scanNiguniguKokushiBuda() {
    if (std::ranges::any_of(c_, [](int count) { return count > 4; }))
        return;
    const bool triplet = std::ranges::find(c_, 3) != c_.end();
    min_syanten = std::min({min_syanten, 8 - triplet - pairsHeld(c_), thirteenWithMeld(), sixteenUnrelated()});
}

int LiteralSyanten::thirteenWithMeld() {
    constexpr int kImpossible = 99;
    const int held = orphansHeld(c_, 1);
    const bool pair = orphansHeld(c_, 2) > 0;
    for (const int kind : kOrphanKinds)
        if (c_[kind] == 0 && sea_remain_[kind] == 0)
            return kImpossible;

    const std::array<int, 34> before = c_;
    for (const int kind : kOrphanKinds)
        c_[kind] -= c_[kind] > 0;
    int best = 0;
    if (!pair)
        best = check_13_mentsu();
    else
        for (const int kind : kOrphanKinds)
            if (c_[kind] > 0) {
                --c_[kind];
                best = std::max(best, check_13_mentsu());
                ++c_[kind];
            }
    c_ = before;
    return 15 - held - pair - best;
}

// What the best group of the remaining tiles is worth: a set 2, a pair or a set that lacks one tile 1.
int LiteralSyanten::check_13_mentsu() const {
    int best = 0;
    for (int k = 0; k < 34; ++k) {
        const int second = k < 27 ? next(k, 1) : 0, third = k < 27 ? next(k, 2) : 0;
        if (c_[k] >= 3 || (c_[k] && second && third))
            return 2;
        if (c_[k] == 2 || (c_[k] && (second || third)))
            best = 1;
    }
    return best;
}

int LiteralSyanten::sixteenUnrelated() const {
    int held = 0;
    bool duplicate = false;
    for (int suit = 0; suit < 3; ++suit) {
        const int *ofSuit = &c_[suit * 9];
        int best = 0;
        bool bestDuplicate = false;
        for (const auto &ranks : kUnrelated) {
            const auto count = static_cast<int>(std::ranges::count_if(ranks, [&](int r) { return ofSuit[r - 1] >= 1; }));
            const bool twice = std::ranges::any_of(ranks, [&](int rank) { return ofSuit[rank - 1] >= 2; });
            if (count > best || (count == best && twice)) {
                best = count;
                bestDuplicate = twice;
            }
        }
        held += best;
        duplicate |= bestDuplicate;
    }
    for (int kind = 27; kind < 34; ++kind) {
        held += c_[kind] >= 1;
        duplicate |= c_[kind] >= 2;
    }
    return (duplicate ? 15 : 16) - held;
}

void LiteralSyanten::removeJihai(int nc) {
    unsigned alone = 0, four = 0;
    for (int kind = 27; kind < 34; ++kind) {
        const unsigned bit = 1u << (kind - 27);
        n_toitsu_ += c_[kind] == 2;
        n_mentsu_ += c_[kind] == 3 || c_[kind] == 4;
        if (c_[kind] == 4) {
            ++n_jidahai_;
            four |= bit;
        }
        if (c_[kind] == 1 || c_[kind] == 4)
            alone |= bit;
    }
    if (nc % 3 == 2 && n_jidahai_ > 0)
        --n_jidahai_;
    if (alone) {
        f_koritsu_ |= kHonours;
        if (alone == four)
            f_n4_ |= kHonours;
    }
}

void LiteralSyanten::scanNormal(int init_mentsu) {
    for (int kind = 0; kind < 27; ++kind)
        if (c_[kind] == 4)
            f_n4_ |= 1u << kind;
    n_mentsu_ += init_mentsu;
    run(0);
}

void LiteralSyanten::run(int depth) {
    if (min_syanten == -1)
        return;
    while (depth < 27 && c_[depth] == 0)
        ++depth;
    if (depth == 27)
        return updateResult();
    switch (c_[depth]) {
    case 1: return runSingle(depth);
    case 2: return runPair(depth);
    case 3: return runTriplet(depth);
    case 4: return runFour(depth);
    default: return; // a fifth copy: no such hand
    }
}

template <class Then>
void LiteralSyanten::with(Group group, int k, Then then) {
    constexpr int kTaken[][3] = {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {1, 1, 1}, {1, 1, 0}, {1, 0, 1}};
    const auto &taken = kTaken[static_cast<int>(group)];
    int *const counter = group == Group::Single                            ? nullptr
                         : group == Group::Pair                            ? &n_toitsu_
                         : group == Group::Triplet || group == Group::Run ? &n_mentsu_
                                                                           : &n_tatsu_;
    const unsigned leftOver = f_koritsu_;
    if (counter)
        ++*counter;
    else
        f_koritsu_ |= 1u << k;
    for (int i = 0; i < 3; ++i)
        if (taken[i])
            c_[k + i] -= taken[i];
    then();
    for (int i = 0; i < 3; ++i)
        if (taken[i])
            c_[k + i] += taken[i];
    if (counter)
        --*counter;
    f_koritsu_ = leftOver;
}

void LiteralSyanten::with(Group group, int k, int next) {
    with(group, k, [this, next] { run(next); });
}

void LiteralSyanten::runSingle(int k) {
    // A run that nothing else could use better.
    if (k % 9 <= 5 && next(k, 1) == 1 && next(k, 2) >= 1 && next(k, 3) != 4)
        return with(Group::Run, k, k + 2);
    with(Group::Single, k, k + 1);
    if (next(k, 2)) {
        if (next(k, 1))
            with(Group::Run, k, k + 1);
        with(Group::Gapped, k, k + 1);
    }
    if (next(k, 1))
        with(Group::Adjacent, k, k + 1);
}

void LiteralSyanten::runPair(int k) {
    with(Group::Pair, k, k + 1);
    if (next(k, 1) && next(k, 2))
        with(Group::Run, k, k);
}

void LiteralSyanten::runTriplet(int k) {
    with(Group::Triplet, k, k + 1);
    with(Group::Pair, k, [this, k] {
        if (next(k, 1) && next(k, 2))
            return with(Group::Run, k, k + 1);
        if (next(k, 2))
            with(Group::Gapped, k, k + 1);
        if (next(k, 1))
            with(Group::Adjacent, k, k + 1);
    });
    if (next(k, 1) >= 2 && next(k, 2) >= 2)
        with(Group::Run, k, [this, k] { with(Group::Run, k, k); });
}

void LiteralSyanten::runFour(int k) {
    with(Group::Triplet, k, [this, k] {
        if (next(k, 2)) {
            if (next(k, 1))
                with(Group::Run, k, k + 1);
            with(Group::Gapped, k, k + 1);
        }
        if (next(k, 1))
            with(Group::Adjacent, k, k + 1);
        with(Group::Single, k, k + 1);
    });
    with(Group::Pair, k, [this, k] {
        if (next(k, 2)) {
            if (next(k, 1))
                with(Group::Run, k, k);
            with(Group::Gapped, k, k + 1);
        }
        if (next(k, 1))
            with(Group::Adjacent, k, k + 1);
    });
}

void LiteralSyanten::updateResult() {
    const int limit = maxHand_ == 17 ? 5 : 4;
    int s = 2 * limit - 2 * n_mentsu_ - n_tatsu_ - n_toitsu_;
    const int groups = n_mentsu_ + n_tatsu_ + std::max(0, n_toitsu_ - 1);
    // Every tile left over is one of four held copies: none of them can become the pair.
    if (n_toitsu_ == 0 && f_n4_ && f_koritsu_ && (f_koritsu_ & ~f_n4_) == 0)
        ++s;
    s += std::max(0, groups - limit);
    if (s != -1 && s < n_jidahai_)
        s = n_jidahai_;
    min_syanten = std::min(min_syanten, s);
}
