#include "game_server/places.h"

#include "base/clock.h"

#include <algorithm>
#include <limits>

namespace {

constexpr std::int64_t kBetween = 2000, kMinute = 60'000'000'000, kMillisecond = 1'000'000;
constexpr std::int64_t kRest = 100; // times as long as the walk went on: all others wait while it does
constexpr Standing kTop{std::numeric_limits<double>::infinity(), std::numeric_limits<std::int64_t>::max()};

Standing standingOf(const Row &row) { return {row.real(0), row.number(1)}; }

std::int64_t now() { return Clock::current().steadyNanoseconds(); }

} // namespace

std::string Places::placeIn(const std::string &ranking, const Row &own, const RowsFrom &rowsFrom) {
    if (!own)
        return "-1";
    const Standing standing = standingOf(own);
    Notes &notes = notes_[ranking];
    walkOn(notes, rowsFrom);
    const auto lower = std::ranges::upper_bound(notes.kept, standing, std::greater(), &Note::standing);
    auto [from, above] = *std::prev(lower);
    for (Row row = rowsFrom(from); row && standingOf(row) > standing; row.next())
        ++above;
    return std::to_string(above + 1);
}

// A little at a time, and more where it is seldom asked to. Only the first walk has to reach the end at once.
void Places::walkOn(Notes &notes, const RowsFrom &rowsFrom) {
    const std::int64_t start = now();
    if (start < notes.rests)
        return;
    const std::int64_t until = start + std::max(kMillisecond, (start - notes.rests) / kRest);
    if (notes.next.empty())
        notes.next.push_back({kTop, 0});
    auto [last, above] = notes.next.back();
    for (Row row = rowsFrom(last); row; row.next(), ++above) {
        const Standing standing = standingOf(row);
        if (above - notes.next.back().above >= kBetween && standing != last) { // equals share their place
            notes.next.push_back({standing, above});
            if (!notes.kept.empty() && now() > until) {
                notes.rests = now() + kRest * (now() - start);
                return;
            }
        }
        last = standing;
    }
    notes.kept = std::exchange(notes.next, {});
    notes.rests = now() + kMinute;
}
