// The current time and the time zone. All code takes the time from here, so that tests can set it.
#pragma once

#include "base/replaceable.h"

#include <cstdint>

class Clock : public Replaceable<Clock> {
public:
    virtual ~Clock() = default;

    // Milliseconds since 1970-01-01 00:00 UTC.
    virtual std::int64_t utcMilliseconds() const;
    // What the device's time zone adds to UTC at the given time, in seconds.
    virtual int zoneOffsetSeconds(std::int64_t utcMilliseconds) const;
    // For measuring durations: starts at an arbitrary value and is not affected when somebody sets the device's clock.
    virtual std::int64_t steadyNanoseconds() const;
};

// A clock for tests, which moves only when it is told to.
class ManualClock : public Clock {
public:
    explicit ManualClock(std::int64_t utcMilliseconds = 0, int zoneSeconds = 0)
        : now_(utcMilliseconds), zone_(zoneSeconds) {}

    std::int64_t utcMilliseconds() const override { return now_; }
    int zoneOffsetSeconds(std::int64_t) const override { return zone_; }
    std::int64_t steadyNanoseconds() const override { return now_ * 1'000'000; }

    void set(std::int64_t utcMilliseconds) { now_ = utcMilliseconds; }
    void advance(std::int64_t milliseconds) { now_ += milliseconds; }

private:
    std::int64_t now_;
    int zone_;
};
