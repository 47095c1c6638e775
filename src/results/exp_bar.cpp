#include "results/exp_bar.h"

#include "data/records/level_info.h"

#include <algorithm>
#include <cmath>

namespace {

int totalExp(const db_ply_record &record) {
    return LevelInfo::GetAccumExp(record.Level) + record.ExpAtLevel;
}

} // namespace

ExpBar::ExpBar(const db_ply_record &before, const db_ply_record &after, const Animation &animation)
    : animation_(animation), startExp_(totalExp(before)), endExp_(totalExp(after)), currentExp_(startExp_), level_(before.shownLevel()), endLevel_(after.shownLevel()) {}

bool ExpBar::isMoving() const {
    return startExp_ != endExp_ && (elapsedSeconds_ < animation_.seconds || level_ != endLevel_);
}

// The middle of the bar is the start of the displayed level, and its ends are the starts of the next and the previous level. When
// the experience reaches one of the ends, the displayed level changes, and that limit moves to the middle. When the animation is
// at its end, further calls change the displayed level step by step until it is the player's new level.
ExpBar::LevelChange ExpBar::update(float seconds) {
    elapsedSeconds_ = std::min(elapsedSeconds_ + seconds, animation_.seconds);
    const bool isAtEnd = elapsedSeconds_ >= animation_.seconds;
    currentExp_ = isAtEnd ? endExp_ : startExp_ + (endExp_ - startExp_) * double{elapsedSeconds_} / double{animation_.seconds};
    if (level_ < endLevel_ && (isAtEnd || currentExp_ >= LevelInfo::GetAccumExp(level_ + 1))) {
        ++level_;
        return LevelChange::Up;
    }
    if (level_ > endLevel_ && (isAtEnd || currentExp_ <= LevelInfo::GetAccumExp(level_ - 1))) {
        --level_;
        return LevelChange::Down;
    }
    return LevelChange::None;
}

double ExpBar::expAtLevel() const {
    return currentExp_ - LevelInfo::GetAccumExp(level_);
}

int ExpBar::exp() const {
    return static_cast<int>(std::floor(expAtLevel()));
}

float ExpBar::fill() const {
    const double exp = expAtLevel();
    const int needed = LevelInfo::RequiredExpToNextLevel(exp < 0 ? level_ - 1 : level_);
    return animation_.fillAtLevelStart + static_cast<float>(exp / needed) / animation_.levelsPerBar;
}
