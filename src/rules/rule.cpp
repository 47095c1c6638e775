#include "rules/rule.h"

#include <algorithm>

namespace {

struct Variant {
    int fanNeed;
    std::array<int, 3> winEffectFan;
    bool sevenPairs, sevenPairsWithSamePair;
};

constexpr Variant kVariants[] = {
    {1, {0, 8, 16}, true, true}, // Korvane
    {3, {0, 5, 8}, false, false}, // CANTON
    {0, {0, 30, 50}, false, false}, // TAIWAN
    {0, {0, 30, 50}, true, true}, // ZUNGJUNG
    {1, {0, 4, 6}, true, false}, // JAPAN
    {0, {0, 4, 6}, false, false}, // TW16
};

constexpr int kCantonLimit = 10; // fan beyond it is worth no more
constexpr int kTaiwan16Base = 4; // every win of the smaller Taiwanese variant is worth this much more

} // namespace

void Rule::init(MJ_TYPE type) {
    mj_type = type;
    if (type < MJ_TYPE::Korvane || type > MJ_TYPE::TW16)
        return;
    const Variant &variant = kVariants[static_cast<int>(type)];
    fanNeed = variant.fanNeed;
    winEffectFan = variant.winEffectFan;
    sevenPairs = variant.sevenPairs;
    sevenPairsWithSamePair = variant.sevenPairsWithSamePair;
}

int Rule::calc_point(int fan) {
    if (fan < 4)
        return 1 << std::max(fan, 0);
    const int half = fan / 2;
    return (4 << half) + (fan % 2 ? 2 << half : 0);
}

int Rule::fanToScore(int fan) const {
    if (fan < fanNeed)
        return 0;
    switch (mj_type) {
    case MJ_TYPE::Korvane:
    case MJ_TYPE::TAIWAN:
    case MJ_TYPE::ZUNGJUNG:
    case MJ_TYPE::JAPAN: return fan;
    case MJ_TYPE::CANTON: return calc_point(std::min(fan, kCantonLimit));
    case MJ_TYPE::TW16: return fan + kTaiwan16Base;
    default: return 0;
    }
}
