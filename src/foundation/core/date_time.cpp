#include "foundation/core/date_time.h"

#include "base/clock.h"
#include "foundation/core/text_encoding.h"

#include <array>
#include <charconv>

namespace {

using namespace std::chrono;

constexpr sys_days kYearOne = sys_days(year(1) / January / 1);

// Returns nothing if the date does not exist. The range is checked first, because the std::chrono types truncate large numbers.
std::optional<sys_days> calendarDay(int y, int m, int d) {
    if (y < 1 || y > 9999 || m < 1 || m > 12 || d < 1 || d > 31)
        return std::nullopt;
    const year_month_day date(year(y), month(static_cast<unsigned>(m)), day(static_cast<unsigned>(d)));
    return date.ok() ? std::optional(sys_days(date)) : std::nullopt;
}

// Removes a number from the beginning of the text, and the separator after it, if there is one.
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
    const auto first = takeNumber(text, "-/."), second = takeNumber(text, "-/."), third = takeNumber(text, "T");
    if (!first || !second || !third)
        return std::nullopt;
    const bool beginsWithYear = *first > 31; // otherwise the order is month, day, year
    return beginsWithYear ? calendarDay(*first, *second, *third) : calendarDay(*third, *first, *second);
}

// Removes the digits after the decimal point of the seconds.
TimeSpan takeFraction(std::string_view &text) {
    std::int64_t ticks = 0, unit = TimeSpan::period::den;
    for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1))
        ticks += (text[0] - '0') * (unit /= 10);
    return TimeSpan(ticks);
}

// Removes a time such as "19:49:09.5Z", "19:49" or "7:49 PM" from the text and returns it. takeNumber() removes a number and, if
// it is there, the separator that follows.
std::optional<TimeSpan> takeTime(std::string_view &text) {
    auto h = takeNumber(text, ":");
    const auto m = takeNumber(text, ":");
    if (!h || !m)
        return std::nullopt;
    const int s = takeNumber(text, ".").value_or(0);
    const TimeSpan fraction = takeFraction(text);
    text = trimmed(text);
    if (const std::string suffix = upperCase(text); suffix == "AM" || suffix == "PM") {
        if (*h < 1 || *h > 12)
            return std::nullopt;
        h = *h % 12 + (suffix == "PM" ? 12 : 0);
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

// Parses a date with an optional time, for example "2026-05-04 19:49:09" or "05/04/2026". Internally, both are counted from the
// beginning of year 1.
std::optional<DateTime> DateTime::parse(std::string_view text) {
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

// Returns the date in the format of the pattern, for example "2026/05/04 19:49" for "yyyy/MM/dd HH:mm".
std::string DateTime::toText(std::string_view pattern) const {
    struct Placeholder { std::string_view letters; int value; };
    const year_month_day date = calendar();
    const std::array placeholders{Placeholder{"yyyy", static_cast<int>(date.year())},
                                  Placeholder{"MM", static_cast<int>(static_cast<unsigned>(date.month()))},
                                  Placeholder{"dd", static_cast<int>(static_cast<unsigned>(date.day()))},
                                  Placeholder{"HH", hour()}, Placeholder{"mm", minute()}, Placeholder{"ss", second()},
                                  Placeholder{"fff", millisecond()}};
    std::string text(pattern);
    for (const auto &[letters, value] : placeholders) {
        const std::string digits = std::to_string(value);
        const std::string padded = std::string(letters.size() - digits.size(), '0') + digits;
        for (std::size_t i = 0; (i = text.find(letters, i)) != text.npos; i += letters.size())
            text.replace(i, letters.size(), padded);
    }
    return text;
}

DateTime DateTimeWithZoneHK::Now() {
    const sys_time<milliseconds> utc{milliseconds(Clock::current().utcMilliseconds())};
    return DateTime(TimeSpan(utc - kYearOne + hours(8)).count());
}
