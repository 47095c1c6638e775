#include "data/records/level_info.h"

#include <algorithm>
#include <iterator>
#include <limits>

namespace {

// The experience for places 1 to 4. An entry applies from its level until the level of the next entry.
struct ExpGainEntry {
    std::int32_t level;
    std::int32_t gain[4];
};
constexpr ExpGainEntry kExpGains[] = {
    {1, {100, 80, 60, 40}},   {4, {100, 60, 40, 20}},   {7, {100, 40, 20, 0}},    {10, {80, 20, 0, -60}},
    {15, {80, 20, -20, -60}}, {20, {80, 20, -20, -80}}, {25, {75, 20, -20, -80}}, {30, {75, 20, -20, -100}},
    {35, {70, 20, -20, -100}}, {40, {65, 20, -20, -100}}, {45, {60, 20, -20, -100}}, {50, {55, 20, -20, -100}},
    {55, {50, 20, -20, -100}}, {60, {45, 20, -20, -100}}};

// The server may send any level, and the experience for a very high level would overflow.
constexpr std::int64_t kMaxExp = std::numeric_limits<std::int32_t>::max();

} // namespace

// Returns the experience for finishing a match in place `pos`. It can be negative, and depends on the player's level.
std::int32_t ExpGainTable::ExpGain(std::int32_t currentLevel, std::int32_t pos) {
    if (pos < 1 || pos > 4)
        return 0;
    const auto next = std::upper_bound(std::next(std::begin(kExpGains)), std::end(kExpGains), currentLevel,
                                       [](std::int32_t level, const ExpGainEntry &entry) { return level < entry.level; });
    return std::prev(next)->gain[pos - 1];
}

std::int32_t LevelInfo::GetAccumExp(std::int32_t currentLevel, std::int32_t) {
    std::int64_t sum = 0;
    for (std::int32_t level = 1; level < currentLevel && sum < kMaxExp; ++level)
        sum += RequiredExpToNextLevel(level);
    return static_cast<std::int32_t>(std::min(sum, kMaxExp));
}

// Converts a player's total experience to a level and the experience gained within this level.
LevelInfo LevelInfo::GetLevel(std::int32_t accumExp) {
    LevelInfo info(1, 0);
    while (accumExp > 0 && info.Level < Global_Max_Level_) {
        const std::int32_t needed = RequiredExpToNextLevel(info.Level);
        if (accumExp < needed) {
            info.ExpAtLevel = accumExp;
            break;
        }
        accumExp -= needed;
        ++info.Level;
    }
    return info;
}

std::int32_t LevelInfo::AddExp(std::int32_t expChange, bool protectedLevel) {
    const std::int32_t previousLevel = Level;
    if (expChange > 0)
        gainExp(expChange, protectedLevel ? Protected_Level_ : MaxLevelReachable());
    else if (expChange < 0 && !protectedLevel)
        loseExp(-std::int64_t{expChange});
    return Level - previousLevel;
}

// Adds experience, and with it levels. What remains at the highest level is lost.
void LevelInfo::gainExp(std::int64_t exp, std::int32_t maxLevel) {
    while (exp > 0 && Level < maxLevel) {
        const std::int64_t remaining = ExpAtLevel + exp - RequiredExpToNextLevel(Level);
        if (remaining < 0) {
            ExpAtLevel += static_cast<std::int32_t>(exp);
            return;
        }
        ++Level;
        ExpAtLevel = 0;
        exp = remaining;
    }
}

// Takes experience away, and with it levels. Players below the protected level (10) lose nothing. Nobody who has reached this
// level or a multiple of 5 falls below it again.
void LevelInfo::loseExp(std::int64_t exp) {
    while (exp > 0 && Level >= Protected_Level_) {
        if (ExpAtLevel > 0) {
            const std::int64_t lost = std::min<std::int64_t>(exp, ExpAtLevel);
            ExpAtLevel -= static_cast<std::int32_t>(lost);
            exp -= lost;
            continue;
        }
        if (!CanBeLost(Level))
            return;
        --Level;
        ExpAtLevel = RequiredExpToNextLevel(Level) - 1; // one point less than the lost level requires
        --exp;
    }
}

// Makes a pair of level and experience from the server consistent: experience that is enough for a higher level raises the level,
// but not above the highest one that can be reached.
void LevelInfo::Correct() {
    const std::int64_t total = std::int64_t{GetAccumExp(Level)} + ExpAtLevel;
    const LevelInfo corrected = GetLevel(static_cast<std::int32_t>(std::min(total, kMaxExp)));
    Level = corrected.Level;
    ExpAtLevel = corrected.ExpAtLevel;
    if (Level >= MaxLevelReachable()) {
        Level = MaxLevelReachable();
        ExpAtLevel = 0; // there is no next level to which it could count
    }
}
