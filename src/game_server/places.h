// Places: how far up somebody stands in a ranking, which takes as long among a million as among a few thousand. Who stands
// above is not counted one by one each time: a walk through the ranking notes every 2,000th score and how many are above it,
// and a place is counted from the next note on. So one's own newest result always counts, and so do all others near the top;
// further down theirs may be missing until the next walk: a minute or two.
//
//     call.places.placeIn("levels", own, [&](const Standing &from) { return call.database.find("SELECT ...", from.score, from.stamp); })
#pragma once

#include "game_server/database.h"

#include <compare>
#include <functional>
#include <map>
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
    // All who stand there or lower, in their order: score and stamp.
    using RowsFrom = std::function<Row(const Standing &from)>;

    // `own`: score and stamp; without a row the place is -1. Each ranking has a name of its own.
    std::string placeIn(const std::string &ranking, const Row &own, const RowsFrom &rowsFrom);

private:
    struct Note {
        Standing standing;
        std::int64_t above;
    };
    struct Notes {
        std::vector<Note> kept, next; // `next` grows until its walk has reached the end
        std::int64_t rests = 0;       // until then the walk does
    };
    static void walkOn(Notes &notes, const RowsFrom &rowsFrom);

    std::map<std::string, Notes> notes_; // a few bytes for each thousand rows of the database
};
