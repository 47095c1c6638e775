#include "results/exp_bar.h"

#include "data/records/level_info.h"

#include <algorithm>
#include <cmath>

namespace {

int allExp(const db_ply_record &record) {
    return LevelInfo::GetAccumExp(record.Level) + record.ExpAtLevel;
}

} // namespace

ExpBar::ExpBar(const db_ply_record &before, const db_ply_record &after, const Form &form)
    : form_(form), from_(allExp(before)), to_(allExp(after)), now_(from_), level_(before.shownLevel()), levelAfter_(after.shownLevel()) {}

bool ExpBar::moves() const {
    return from_ != to_ && (passed_ < form_.seconds || level_ != levelAfter_);
}

ExpBar::Crossing ExpBar::move(float seconds) {
    passed_ = std::min(passed_ + seconds, form_.seconds);
    const bool arrives = passed_ >= form_.seconds;
    now_ = arrives ? to_ : from_ + (to_ - from_) * double{passed_} / double{form_.seconds};
    if (level_ < levelAfter_ && (arrives || now_ >= LevelInfo::GetAccumExp(level_ + 1))) {
        ++level_;
        return Crossing::Up;
    }
    if (level_ > levelAfter_ && (arrives || now_ <= LevelInfo::GetAccumExp(level_ - 1))) {
        --level_;
        return Crossing::Down;
    }
    return Crossing::None;
}

double ExpBar::expAtLevel() const {
    return now_ - LevelInfo::GetAccumExp(level_);
}

int ExpBar::exp() const {
    return static_cast<int>(std::floor(expAtLevel()));
}

float ExpBar::fill() const {
    const double exp = expAtLevel();
    const int needed = LevelInfo::RequiredExpToNextLevel(exp < 0 ? level_ - 1 : level_);
    return form_.start + static_cast<float>(exp / needed) / form_.divisor;
}
