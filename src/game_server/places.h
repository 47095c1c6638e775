// Places: how far up somebody stands in a ranking, found as fast among a million as among a few thousand. Now and then a walk
// through the ranking notes every 2,000th score and how many stand above it; a place is counted from the note above it on. So
// one's own newest result always counts, and near the top everybody's; further down others' may be missing for a minute or two.
//
//     call.places.placeIn("levels", own, [&](const Standing &from, std::int64_t skipped) { return call.database.find(...); })
#pragma once

#include "game_server/database.h"

#include <compare>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

// What ranks somebody: the higher score, of equal ones the older (stamps count down).
struct Standing {
    double score = 0;
    std::int64_t stamp = 0;
    auto operator<=>(const Standing &) const = default;
};

class Places {
public:
    // All who stand there or lower, in their order, without the first ones: score and stamp.
    using RowsFrom = std::function<Row(const Standing &from, std::int64_t skipped)>;

    // `own`: score and stamp; without a row the place is -1. Each ranking has a name of its own.
    std::string placeIn(const std::string &ranking, const Row &own, const RowsFrom &rowsFrom);

private:
    struct Note {
        Standing standing;
        std::int64_t above;
    };
    struct Notes {
        std::vector<Note> kept, next; // `next` grows until its walk has reached the end
        std::int64_t rests = 0;       // until when the walk does
    };
    static void walkOn(Notes &notes, const RowsFrom &rowsFrom);
    static std::optional<Note> noteBelow(const Note &last, const RowsFrom &rowsFrom);

    std::map<std::string, Notes> notes_; // one for 2,000 rows of the database
};
