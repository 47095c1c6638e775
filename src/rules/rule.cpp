#include "rules/rule.h"

#include <algorithm>

namespace {

// Columns in the order of RuleSwitches.
constexpr RuleSwitches kVariants[] = {
    {1, {0, 8, 16}, true, false, false, false, false, true, true, true, true, false, 0}, // Korvane
    {3, {0, 5, 8}, true, false, false, true, true, false, false, false, true, false, 0}, // CANTON
    {0, {0, 30, 50}, false, false, false, true, true, false, false, false, false, true, 0}, // TAIWAN
    {0, {0, 30, 50}, true, true, true, false, false, true, true, false, false, false, 0}, // ZUNGJUNG
    {1, {0, 4, 6}, false, false, false, true, true, true, false, false, false, false, 20000}, // JAPAN
    {0, {0, 4, 6}, false, false, false, true, false, false, false, false, false, true, 0}, // TW16
};

constexpr int kCantonLimit = 10; // fan beyond it is worth no more
constexpr int kTaiwan16Base = 4; // every win of the smaller Taiwanese variant is worth this much more

} // namespace

void Rule::init(MJ_TYPE type) {
    mj_type = type;
    if (type < MJ_TYPE::Korvane || type > MJ_TYPE::TW16)
        return;
    static_cast<RuleSwitches &>(*this) = kVariants[static_cast<int>(type)];
}

int Rule::calc_point(int fan) {
    if (fan < 4)
        return 1 << std::max(fan, 0);
    const int half = fan / 2;
    return (4 << half) + (fan % 2 ? 2 << half : 0);
}

int Rule::fanToScore(int fan, int) const {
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
