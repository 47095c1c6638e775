// Levels and experience: what a level needs, how a gain or a loss moves it, and what each place of a match brings.
// A loss never takes a player below level 10 or below a level that is a multiple of 5.
#pragma once

#include <cstdint>

class LevelInfo {
public:
    std::int32_t Level = 1;
    std::int32_t ExpAtLevel = 0; // gathered within the level

    LevelInfo(std::int32_t level, std::int32_t expAtLevel) : LevelInfo(level, expAtLevel, Global_Max_Level()) {}
    LevelInfo(std::int32_t level, std::int32_t expAtLevel, std::int32_t localUpperBound)
        : Level(level), ExpAtLevel(expAtLevel), LocalUpperBound_(localUpperBound) {}

    static std::int32_t RequiredExpToNextLevel(std::int32_t currentLevel) { return currentLevel / 5 * 50 + 100; }
    // From the start of level 1 to the start of this level.
    static std::int32_t GetAccumExp(std::int32_t currentLevel, std::int32_t expAtLevel = 0);
    // The level that so much experience reaches, and what is left within it.
    static LevelInfo GetLevel(std::int32_t accumExp);

    static std::int32_t Global_Max_Level() { return Global_Max_Level_; }
    static void Config(std::int32_t globalMax, std::int32_t protect) {
        Global_Max_Level_ = globalMax;
        Protected_Level_ = protect;
    }
    std::int32_t MaxLevelReachable() const {
        return Global_Max_Level_ < LocalUpperBound_ ? Global_Max_Level_ : LocalUpperBound_;
    }
    std::int32_t AccumExp() const { return GetAccumExp(Level); }

    // Returns the levels gained, negative for lost ones. While protected, gains end at level 10 and losses are ignored.
    std::int32_t AddExp(std::int32_t expChange, bool protectedLevel = false);
    void Correct();

private:
    void gain(std::int64_t exp, std::int32_t cap);
    void lose(std::int64_t exp);

    static inline std::int32_t Global_Max_Level_ = 999, Protected_Level_ = 10;
    std::int32_t LocalUpperBound_;
};

struct ExpGainTable {
    // For finishing in this place; negative for a loss, 0 for a place outside 1 to 4.
    static std::int32_t ExpGain(std::int32_t currentLevel, std::int32_t pos);
};
