// DateTime: a date and time of day without a time zone, stored as ticks of 100 nanoseconds since the beginning of year 1.
// Differences are std::chrono durations, as in `now - time > 1h`.
#pragma once

#include <chrono>
#include <compare>
#include <cstdint>
#include <optional>
#include <ratio>
#include <string>
#include <string_view>

using TimeSpan = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;

class DateTime {
public:
    static constexpr std::int64_t kLastTick = 3'155'378'975'999'999'999; // the end of year 9999

    constexpr DateTime() = default; // year 1, 1 January, 00:00:00
    // Limits the ticks to the years 1 to 9999.
    constexpr explicit DateTime(std::int64_t ticks)
        : ticks_(ticks < 0 ? 0 : ticks > kLastTick ? kLastTick : ticks) {}
    // A date that does not exist gives the beginning of year 1.
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);

    // Accepts "2026-05-04 19:49:09", "2026/5/4", "05/04/2026 7:49 PM", "2026-05-04T19:49:09.5Z". Returns nothing for other
    // texts.
    static std::optional<DateTime> parse(std::string_view text);

    constexpr std::int64_t ticks() const { return ticks_; }
    int year() const { return static_cast<int>(calendar().year()); }
    int month() const { return static_cast<int>(static_cast<unsigned>(calendar().month())); }
    int day() const { return static_cast<int>(static_cast<unsigned>(calendar().day())); }
    int hour() const { return static_cast<int>(timeOfDay() / std::chrono::hours(1)); }
    int minute() const { return static_cast<int>(timeOfDay() / std::chrono::minutes(1) % 60); }
    int second() const { return static_cast<int>(timeOfDay() / std::chrono::seconds(1) % 60); }
    int millisecond() const { return static_cast<int>(timeOfDay() / std::chrono::milliseconds(1) % 1000); }
    int dayOfWeek() const; // 0 = Sunday
    constexpr DateTime date() const { return DateTime(ticks_ - timeOfDay().count()); }
    constexpr TimeSpan timeOfDay() const { return TimeSpan(ticks_) % std::chrono::days(1); }

    // Replaces yyyy, MM, dd, HH, mm, ss and fff (milliseconds) in the pattern.
    std::string toText(std::string_view pattern) const;
    std::string ToString() const { return toText("yyyy/MM/dd HH:mm:ss"); }

    constexpr auto operator<=>(const DateTime &) const = default;

private:
    std::chrono::year_month_day calendar() const;

    std::int64_t ticks_ = 0;
};

constexpr DateTime operator+(DateTime time, TimeSpan span) { return DateTime(time.ticks() + span.count()); }
constexpr DateTime operator-(DateTime time, TimeSpan span) { return DateTime(time.ticks() - span.count()); }
constexpr TimeSpan operator-(DateTime later, DateTime earlier) { return TimeSpan(later.ticks() - earlier.ticks()); }

// The game's clock. It always uses Hong Kong time (UTC+8), so that the stored times of all devices can be compared.
class DateTimeWithZoneHK {
public:
    static DateTime Now();
};
