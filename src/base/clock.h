// The time of day and the time zone. Everything that asks for the date asks here, so that a test can set it.
#pragma once

#include "base/replaceable.h"

#include <cstdint>

class Clock : public Replaceable<Clock> {
public:
    virtual ~Clock() = default;

    // Milliseconds since 1970-01-01 00:00 UTC.
    virtual std::int64_t utcMilliseconds() const;
    // What the device's time zone adds to UTC at that moment, in seconds.
    virtual int zoneOffsetSeconds(std::int64_t utcMilliseconds) const;
    // Runs on evenly from an unknown start; for measuring, not for dates.
    virtual std::int64_t steadyNanoseconds() const;
};

// A clock that stands until a test moves it.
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
