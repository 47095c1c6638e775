#include "base/clock.h"

#include <chrono>
#include <ctime>

std::int64_t Clock::utcMilliseconds() const {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

int Clock::zoneOffsetSeconds(std::int64_t utcMilliseconds) const {
    std::time_t seconds = static_cast<std::time_t>(utcMilliseconds / 1000);
    std::tm local{};
    return localtime_r(&seconds, &local) ? static_cast<int>(local.tm_gmtoff) : 0;
}

std::int64_t Clock::steadyNanoseconds() const {
    return std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1);
}
