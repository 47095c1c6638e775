#include "game_server/places.h"

#include "base/clock.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

constexpr std::int64_t kBetween = 2000, kMinute = 60'000'000'000, kMillisecond = 1'000'000;
constexpr std::int64_t kRest = 100; // times as long as the walk went on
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
    for (Row row = rowsFrom(from, 0); row && standingOf(row) > standing; row.next())
        ++above;
    return std::to_string(above + 1);
}

// A little at a time, since everybody waits meanwhile, and more where places are seldom asked for. Only the first walk has to
// reach the end at once.
void Places::walkOn(Notes &notes, const RowsFrom &rowsFrom) {
    const std::int64_t start = now(), until = start + std::max(kMillisecond, (start - notes.rests) / kRest);
    if (start < notes.rests)
        return;
    if (notes.next.empty())
        notes.next.push_back({kTop, 0});
    while (const auto note = noteBelow(notes.next.back(), rowsFrom)) {
        notes.next.push_back(*note);
        if (!notes.kept.empty() && now() > until) {
            notes.rests = now() + kRest * (now() - start);
            return;
        }
    }
    notes.kept = std::exchange(notes.next, {});
    notes.rests = now() + kMinute;
}

// Those who stand equal share a place, so the note is of the next ones who do not.
std::optional<Places::Note> Places::noteBelow(const Note &last, const RowsFrom &rowsFrom) {
    Row row = rowsFrom(last.standing, kBetween);
    if (!row)
        return std::nullopt;
    std::int64_t above = last.above + kBetween;
    for (const Standing equal = standingOf(row); row && standingOf(row) == equal; row.next())
        ++above;
    return row ? std::optional(Note{standingOf(row), above}) : std::nullopt;
}
