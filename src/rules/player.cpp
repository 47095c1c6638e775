#include "rules/player.h"

#include "foundation/core/alt_debug.h"

#include <cstdint>

using AltDebug::Debug;

void Player::init(MJ_TYPE type, int fan) {
    Seat::init(type, fan);
    aiAgariCounterInit = type == MJ_TYPE::CANTON ? -1 : 0;
}

// Prepares the seat and its computer player for a new round.
void Player::renew(int playerIndex) {
    Seat::renew(playerIndex);
    aiPlan = PLAN::UNKNOWN;
    aiAgariCounter = aiStunThreshold = 0;
    isStun = false;
    willDiscard = -1;
    if (!context->tutorial())
        chooseStunThreshold();
}

// Computer players have a handicap in favour of the human: they are "stunned" for their first discards of a round, that is, they
// discard at random and claim nothing. Chooses the number of these discards.
void Player::chooseStunThreshold() {
    const auto human = context->human();
    if (!human)
        return;
    const int level = context->IsTV() ? 1 : human->Level; // on a TV, everybody counts as a beginner
    Debug::LogWarning("playerLevel", level);
    int min = 0, max = 0;
    GetStun(level, /*lead=*/human->CurrentLeading, context->timeMode(), min, max);
    aiStunThreshold = context->random().range(min, max + 1); // excludes the upper limit
}

// Computer players have a handicap in favour of the human: they make their first discards of a round at random. Returns between
// which limits the number of these discards is chosen. `level` and `lead` are the human's level and place in the match (1 to 4).
void Player::GetStun(int level, int lead, bool timeMode, int &min, int &max) {
    static constexpr struct {
        int belowLevel, min, max;
    } kRanges[] = {{20, 2, 4}, {30, 1, 4}, {40, 1, 3}, {50, 0, 3}, {60, 0, 2}, {INT32_MAX, 0, 1}};
    min = 2;
    max = 4;
    if (timeMode) // in a match against the clock, the handicap is the same for all levels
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
