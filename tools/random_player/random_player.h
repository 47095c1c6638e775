// Two test players with random input, one for the table and one for the menu. They print the faults that they find.
#pragma once

#include <cstdint>
#include <string>

// Plays matches of all variants. Reports discards and chosen runs that differ from the player's input, and matches that do not continue.
void playRandomMatches(int seconds, std::uint64_t seed);

// Operates the menu's windows and reports windows that cannot be left, a missing or misplaced focus pointer, and keys that
// would act on something behind the window in front. The game server's replies arrive with a random delay, and some are lost,
// if `maxReplyDelay` (in milliseconds) is not 0.
void operateRandomWindows(int actionCount, std::uint64_t seed, int maxReplyDelay, int frameMilliseconds, const std::string &language);
