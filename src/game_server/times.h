// Moments as the server keeps and sends them: texts of the game clock, which sort like the times they mean, and the
// stamps of rankings, which count the seconds down to a far date.
#pragma once

#include "data/records/common_variable.h"
#include "data/records/period.h"

#include <chrono>

inline std::int32_t stampOf(DateTime time) {
    return static_cast<std::int32_t>((CommonVariable::MaxUpdateTimeStamp() - time) / std::chrono::seconds(1));
}

// When its day, week (from Monday) or month began.
inline DateTime startOf(Period period, DateTime time) {
    const DateTime day = time.date();
    if (period == Period::Week)
        return day - std::chrono::days((day.dayOfWeek() + 6) % 7);
    return period == Period::Month ? day - std::chrono::days(day.day() - 1) : day;
}
