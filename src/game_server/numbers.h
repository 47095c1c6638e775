// Numbers that games remember: of each season, tournament and special event, and of each text. One that was given is never
// given to anything else, whatever an operator does to dates, backups and versions: the database keeps whose it is, and new
// ones follow the clock, so that a restored backup does not begin again where games have been before.
#pragma once

#include "game_server/call.h"

struct EventTime {
    std::int32_t id = -1; // none
    DateTime start, end;
};

// Of a turn that runs or will come.
std::int32_t eventNumber(Call &call, const Recurring &when, const Recurring::Turn &turn);
// The one that runs now; -1 for none.
std::int32_t eventNow(Call &call, const Recurring &when);
// The one that ran at an earlier time; -1 for none that anybody was told of.
std::int32_t eventThen(Call &call, const Recurring &when, DateTime time);
// The one whose ranking there is to see: it runs, or is the last one that somebody played in.
EventTime eventShown(Call &call, const Recurring &when);

// Whose event it is, a tournament's or a special event's: none for other numbers.
template <class Occasion>
const Occasion *eventOwner(Call &call, const std::vector<Occasion> &occasions, std::int32_t event) {
    const Row row = call.database.find("SELECT owner FROM event WHERE id = ?", event);
    for (const Occasion &own : occasions)
        if (row && own.when.owner == row.text(0))
            return &own;
    return nullptr;
}

// An event that has begun keeps its number and its scores when the operator has changed its dates.
void keepEvents(Database &database, const Content &content);
// Keeps the content's texts where games see which ones are new.
void keepTexts(Database &database, const Content &content);

// Brings the books of earlier versions up to date.
void upgrade(Database &database, const Content &content);
