#include "rules/player.h"

#include "foundation/core/alt_debug.h"

#include <cstdint>

using AltDebug::Debug;

void Player::init(MJ_TYPE type, int fan) {
    Seat::init(type, fan);
    aiAgariCounterInit = type == MJ_TYPE::CANTON ? -1 : 0;
}

void Player::renew(int playerIndex) {
    Seat::renew(playerIndex);
    aiPlan = PLAN::UNKNOWN;
    aiAgariCounter = aiStunThreshold = 0;
    isStun = false;
    willDiscard = -1;
    if (!context->tutorial())
        chooseStunThreshold();
}

void Player::chooseStunThreshold() {
    const auto human = context->human();
    if (!human)
        return;
    const int level = context->IsTV() ? 1 : human->Level;
    Debug::LogWarning("playerLevel", level);
    int min = 0, max = 0;
    GetStun(level, human->CurrentLeading, context->timeMode(), min, max);
    aiStunThreshold = context->random().range(min, max + 1);
}

void Player::GetStun(int level, int lead, bool timeMode, int &min, int &max) {
    // The better the human, the shorter the handicap of the computer players.
    static constexpr struct {
        int belowLevel, min, max;
    } kRanges[] = {{20, 2, 4}, {30, 1, 4}, {40, 1, 3}, {50, 0, 3}, {60, 0, 2}, {INT32_MAX, 0, 1}};
    min = 2;
    max = 4;
    if (timeMode)
        return;
    for (const auto &range : kRanges)
        if (level < range.belowLevel) {
            min = range.min;
            max = range.max;
            break;
        }
    const bool isHumanLast = lead == 4;
    if (isHumanLast) {
        ++min;
        ++max;
    }
}
