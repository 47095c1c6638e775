#include "foundation/core/date_time.h"

#include "base/clock.h"
#include "foundation/core/text_encoding.h"

#include <array>
#include <charconv>

namespace {

using namespace std::chrono;

constexpr sys_days kYearOne = sys_days(year(1) / January / 1);

// None for a date that the calendar does not have. Its own types cut large numbers off and see another date.
std::optional<sys_days> calendarDay(int y, int m, int d) {
    if (y < 1 || y > 9999 || m < 1 || m > 12 || d < 1 || d > 31)
        return std::nullopt;
    const year_month_day date(year(y), month(static_cast<unsigned>(m)), day(static_cast<unsigned>(d)));
    return date.ok() ? std::optional(sys_days(date)) : std::nullopt;
}

// Takes a number off the text, and the separator behind it.
std::optional<int> takeNumber(std::string_view &text, std::string_view separators) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || number < 0)
        return std::nullopt;
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    if (!text.empty() && separators.find(text[0]) != separators.npos)
        text.remove_prefix(1);
    return number;
}

std::optional<sys_days> takeDate(std::string_view &text) {
    const auto a = takeNumber(text, "-/."), b = takeNumber(text, "-/."), c = takeNumber(text, "T");
    if (!a || !b || !c)
        return std::nullopt;
    return *a > 31 ? calendarDay(*a, *b, *c) : calendarDay(*c, *a, *b);
}

// The digits behind a second's point.
TimeSpan takeFraction(std::string_view &text) {
    std::int64_t ticks = 0, unit = TimeSpan::period::den;
    for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1))
        ticks += (text[0] - '0') * (unit /= 10);
    return TimeSpan(ticks);
}

std::optional<TimeSpan> takeTime(std::string_view &text) {
    auto h = takeNumber(text, ":");
    const auto m = takeNumber(text, ":");
    if (!h || !m)
        return std::nullopt;
    const int s = takeNumber(text, ".").value_or(0);
    const TimeSpan fraction = takeFraction(text);
    text = trimmed(text);
    if (const std::string half = upperCase(text); half == "AM" || half == "PM") {
        if (*h < 1 || *h > 12)
            return std::nullopt;
        h = *h % 12 + (half == "PM" ? 12 : 0);
        text = {};
    }
    if (text == "Z")
        text = {};
    if (*h > 23 || *m > 59 || s > 59)
        return std::nullopt;
    return hours(*h) + minutes(*m) + seconds(s) + fraction;
}

} // namespace

DateTime::DateTime(int y, int mo, int d, int h, int mi, int s, int ms) {
    if (const auto date = calendarDay(y, mo, d))
        *this = DateTime(TimeSpan(*date - kYearOne + hours(h) + minutes(mi) + seconds(s) + milliseconds(ms)).count());
}

std::optional<DateTime> DateTime::read(std::string_view text) {
    text = trimmed(text);
    const auto date = takeDate(text);
    if (!date)
        return std::nullopt;
    text = trimmed(text);
    const auto time = text.empty() ? TimeSpan(0) : takeTime(text);
    if (!time || !text.empty())
        return std::nullopt;
    return DateTime(TimeSpan(*date - kYearOne + *time).count());
}

year_month_day DateTime::calendar() const {
    return year_month_day(kYearOne + floor<days>(TimeSpan(ticks_)));
}

int DateTime::dayOfWeek() const {
    return static_cast<int>(weekday(kYearOne + floor<days>(TimeSpan(ticks_))).c_encoding());
}

std::string DateTime::toText(std::string_view pattern) const {
    struct Place { std::string_view letters; int value; };
    const year_month_day date = calendar();
    const std::array places{Place{"yyyy", static_cast<int>(date.year())},
                            Place{"MM", static_cast<int>(static_cast<unsigned>(date.month()))},
                            Place{"dd", static_cast<int>(static_cast<unsigned>(date.day()))},
                            Place{"HH", hour()}, Place{"mm", minute()}, Place{"ss", second()},
                            Place{"fff", millisecond()}};
    std::string text(pattern);
    for (const auto &[letters, value] : places) {
        const std::string digits = std::to_string(value);
        for (std::size_t at = 0; (at = text.find(letters, at)) != text.npos; at += letters.size())
            text.replace(at, letters.size(), std::string(letters.size() - digits.size(), '0') + digits);
    }
    return text;
}

DateTime DateTimeWithZoneHK::Now() {
    const sys_time<milliseconds> utc{milliseconds(Clock::current().utcMilliseconds())};
    return DateTime(TimeSpan(utc - kYearOne + hours(8)).count());
}
