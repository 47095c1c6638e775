// Time for intervals and timeouts, in nanoseconds. Unlike the time of day, it never jumps.
#pragma once

#include "base/clock.h"

constexpr std::int64_t kMillisecond = 1'000'000, kSecond = 1000 * kMillisecond, kMinute = 60 * kSecond;

inline std::int64_t steadyNow() { return Clock::current().steadyNanoseconds(); }
