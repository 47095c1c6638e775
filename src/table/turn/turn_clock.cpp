#include "table/turn/turn_clock.h"

#include <algorithm>

namespace {

constexpr float kMostOfBank = 8, kMostTime = kMostOfBank + Player::FREE_TIME;

} // namespace

void TurnClock::start(Player &human) {
    running_ = true;
    bankBefore_ = human.playerTimer;
    human.playerTimerFree = Player::FREE_TIME;
}

bool TurnClock::tick(Player &human, float passed) {
    float &bank = human.playerTimer, &free = human.playerTimerFree;
    if (free > 0)
        free = std::max(free - passed, 0.0f);
    else
        bank = std::max({bank - passed, bankBefore_ - kMostOfBank, 0.0f});
    const bool over = bank + free <= 0 || bankBefore_ - bank >= kMostOfBank;
    running_ &= !over;
    return over;
}

float TurnClock::most() const {
    return std::min(bankBefore_, kMostOfBank);
}

float TurnClock::freePart(const Player &human) const {
    return human.playerTimerFree > 0 ? (most() + human.playerTimerFree) / kMostTime : 0;
}

float TurnClock::bankPart(const Player &human) const {
    return (most() - bankBefore_ + human.playerTimer) / kMostTime;
}
