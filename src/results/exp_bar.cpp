#include "results/exp_bar.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

float needed(int level) {
    return static_cast<float>(LevelInfo::RequiredExpToNextLevel(level));
}

// A level that a loss never goes below.
bool holds(int level, int lowest) {
    return level % 5 == 0 || level == lowest;
}

} // namespace

float ExpBar::fillOf(float exp, int level, const Form &form) {
    return form.start + exp / needed(level) / form.divisor;
}

ExpBar::ExpBar(int level, int exp, int gain, bool upper, bool isProtected, const Form &form)
    : form_(form), level_(level), startExp_(exp), after_(level, exp), fill_(form.start + static_cast<float>(exp) / needed(level) * 0.5f),
      exp_(static_cast<float>(exp)) {
    after_.AddExp(gain, isProtected);
    if (isProtected)
        gain = LevelInfo::GetAccumExp(after_.Level) + after_.ExpAtLevel - LevelInfo::GetAccumExp(level) - exp;
    if (gain > 0)
        planGain(level, exp, gain);
    else
        planLoss(level, exp, -gain, upper);
}

void ExpBar::planGain(int level, int exp, int gain) {
    while (gain > 0 && level < LevelInfo::Global_Max_Level()) {
        const int step = std::min(gain, LevelInfo::RequiredExpToNextLevel(level) - exp);
        target_ += static_cast<float>(step) / needed(level) / form_.divisor;
        change_ += step;
        gain -= step;
        if (exp + step < LevelInfo::RequiredExpToNextLevel(level))
            return;
        exp = 0;
        ++level;
    }
}

void ExpBar::planLoss(int level, int exp, int loss, bool upper) {
    while (loss > 0) {
        const int lost = upper ? level - 1 : level; // the level that the loss comes from
        const int room = upper ? LevelInfo::RequiredExpToNextLevel(lost) + std::min(exp, 0) : exp;
        if (loss <= room) {
            target_ -= static_cast<float>(loss) / needed(level) / form_.divisor;
            change_ -= loss;
            return;
        }
        if (lost < form_.lowestToLose)
            return;
        loss -= room;
        target_ -= static_cast<float>(room) / needed(lost) / form_.divisor;
        change_ -= room;
        if (holds(lost, form_.lowestToLose))
            return;
        exp = LevelInfo::RequiredExpToNextLevel(lost);
        --level;
    }
}

bool ExpBar::moves() const {
    return std::abs(moved_) < std::abs(target_) && passed_ <= form_.seconds;
}

ExpBar::Crossing ExpBar::move(float seconds) {
    const float fillStep = target_ / form_.seconds;
    exp_ += seconds * static_cast<float>(change_) / form_.seconds;
    moved_ += seconds * fillStep;
    fill_ += seconds * fillStep;
    passed_ += seconds;
    if (fill_ > 0 && fill_ < 1)
        return Crossing::None;
    const Crossing crossing = fill_ >= 1 ? Crossing::Up : Crossing::Down;
    if (crossing == Crossing::Down) { // what went beyond the end is still to come
        moved_ -= fill_;
        passed_ -= fill_ / fillStep;
    }
    level_ += crossing == Crossing::Up ? 1 : -1;
    exp_ = 0;
    fill_ = form_.start;
    return crossing;
}

ExpBar::End ExpBar::end() const {
    const int exp = after_.ExpAtLevel, level = change_ > 0 ? after_.Level : level_;
    const auto part = static_cast<float>(exp);
    if (startExp_ + change_ >= 0)
        return {level, fillOf(part, after_.Level, form_), "+" + std::to_string(exp)};
    if (exp == 0)
        return {level, form_.start, "+0"};
    if (exp > 0)
        return {level, part / needed(after_.Level) / form_.divisor, std::to_string(exp - LevelInfo::RequiredExpToNextLevel(after_.Level))};
    return {level, part / needed(after_.Level - 1) / form_.divisor + 0.5f, std::to_string(exp)};
}
