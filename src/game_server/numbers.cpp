#include "game_server/numbers.h"

#include "game_server/schema.h"

#include <algorithm>
#include <set>

namespace {

// A clock that is wrong must not use all numbers up.
std::int64_t passed(DateTime now, TimeSpan unit, std::int64_t most) {
    return std::clamp<std::int64_t>((now - DateTime(2000, 1, 1)) / unit, 0, most);
}

std::vector<const Recurring *> calendars(const Content &content) {
    std::vector<const Recurring *> all;
    for (const auto &[type, when] : content.seasons)
        all.push_back(&when);
    for (const Tournament &own : content.tournaments)
        all.push_back(&own.when);
    for (const SpecialEvent &own : content.specialEvents)
        all.push_back(&own.when);
    return all;
}

// The first version counted the turns of each calendar. The event that runs or comes next keeps its number from then, and
// the one before.
void keepFirstNumbers(Database &database, const Recurring &when) {
    constexpr std::int32_t kNumbersEach = 1000;
    const std::int32_t next = when.turnAt(DateTimeWithZoneHK::Now()).number;
    for (std::int32_t number = std::max(next - 1, 0); number <= next; ++number) {
        const Recurring::Turn turn = when.turn(number);
        database.change("INSERT OR IGNORE INTO event (id, owner, start, finish) VALUES (?, ?, ?, ?)", when.id * kNumbersEach + number,
                        when.owner, turn.start.ToString(), turn.end.ToString());
    }
}

// An event that lies where the calendar has one now is the same one, the last one of several. What takes place only once is
// the same one wherever it is moved to, until it is over.
void follow(Database &database, const Recurring &when, DateTime now) {
    const Recurring::Turn turn = when.turnAt(now);
    const bool isSingle = when.everyDays == 0;
    database.change("UPDATE event SET start = ?1, finish = ?2 WHERE id = "
                    "(SELECT id FROM event WHERE owner = ?3 AND finish > ?4 AND (?5 OR start < ?2) ORDER BY id DESC LIMIT 1)",
                    turn.start.ToString(), turn.end.ToString(), when.owner,
                    (isSingle ? std::min(turn.start, now) : turn.start).ToString(), isSingle);
}

} // namespace

std::int32_t eventNumber(Call &call, const Recurring &when, const Recurring::Turn &turn) {
    const std::string start = turn.start.ToString();
    if (const std::int32_t known = call.database.integer(
            "SELECT id FROM event WHERE owner = ? AND start = ? ORDER BY id DESC LIMIT 1", -1, when.owner, start);
        known >= 0)
        return known;
    constexpr std::int64_t kNumbersEach = 1'000'000;
    const std::int64_t first = when.id * kNumbersEach, least = first + passed(call.now, std::chrono::hours(1), kNumbersEach / 2);
    call.database.change("INSERT INTO event (id, owner, start, finish) "
                         "SELECT ifnull(max(id) + 1, ?1), ?2, ?3, ?4 FROM event WHERE id BETWEEN ?1 AND ?5",
                         least, when.owner, start, turn.end.ToString(), first + kNumbersEach - 1);
    return static_cast<std::int32_t>(call.database.newestId());
}

std::int32_t eventNow(Call &call, const Recurring &when) {
    const Recurring::Turn turn = when.turnAt(call.now);
    return turn.isRunning(call.now) ? eventNumber(call, when, turn) : -1;
}

std::int32_t eventThen(Call &call, const Recurring &when, DateTime time) {
    return call.database.integer("SELECT id FROM event WHERE owner = ? AND finish > ?2 AND start <= ?2 ORDER BY id DESC LIMIT 1",
                                 -1, when.owner, time.ToString());
}

EventTime eventShown(Call &call, const Recurring &when) {
    if (const Recurring::Turn turn = when.turnAt(call.now); turn.isRunning(call.now))
        return {eventNumber(call, when, turn), turn.start, turn.end};
    const Row row = call.database.find(
        "SELECT id, start, finish FROM event WHERE owner = ? AND start <= ? AND EXISTS (SELECT 1 FROM score WHERE event = event.id) "
        "ORDER BY start DESC, id DESC LIMIT 1",
        when.owner, call.now.ToString());
    const auto date = [&](int column) { return DateTime::read(row.text(column)).value_or(DateTime()); };
    return row ? EventTime{row.integer(0), date(1), date(2)} : EventTime{};
}

void keepEvents(Database &database, const Content &content) {
    Transaction together(database);
    const DateTime now = DateTimeWithZoneHK::Now();
    // What had not begun begins when the calendar says so now.
    database.change("DELETE FROM event WHERE start > ? AND NOT EXISTS (SELECT 1 FROM score WHERE event = event.id) "
                    "AND NOT EXISTS (SELECT 1 FROM entry WHERE event = event.id)",
                    now.ToString());
    for (const Recurring *when : calendars(content))
        follow(database, *when, now);
    together.keep();
}

void keepTexts(Database &database, const Content &content) {
    Transaction together(database);
    std::set<std::int64_t> current;
    std::vector<std::pair<const SharedText *, std::size_t>> changed; // with the language
    for (const SharedText &text : content.texts)
        for (std::size_t language = 0; language < text.texts.size(); ++language)
            if (const std::int64_t id =
                    database.number("SELECT id FROM content_text WHERE kind = ? AND key = ? AND language = ? AND text = ?", 0,
                                    text.kind, text.key, language, text.texts[language]))
                current.insert(id);
            else
                changed.emplace_back(&text, language);
    std::vector<std::int64_t> gone;
    for (Row row = database.find("SELECT id FROM content_text"); row; row.next())
        if (!current.contains(row.number(0)))
            gone.push_back(row.number(0));
    for (const std::int64_t id : gone)
        database.change("DELETE FROM content_text WHERE id = ?", id);
    // The last one has the clock's number, so that the next change, a moment later, finds higher ones.
    const auto count = static_cast<std::int64_t>(changed.size());
    constexpr std::int64_t kMost = 2'000'000'000;
    std::int64_t id = std::max(passed(DateTimeWithZoneHK::Now(), std::chrono::seconds(1), kMost) - count,
                               database.number("SELECT seq FROM sqlite_sequence WHERE name = 'content_text'", 0));
    for (const auto &[text, language] : changed)
        database.change("INSERT INTO content_text (id, kind, key, language, text) VALUES (?, ?, ?, ?, ?)", ++id, text->kind,
                        text->key, language, text->texts[language]);
    together.keep();
}

void upgrade(Database &database, const Content &content) {
    const int version = database.version();
    if (version == kTablesVersion)
        return;
    Transaction together(database);
    if (version == 0 && database.number("SELECT 1 FROM player LIMIT 1", 0)) {
        for (const Recurring *when : calendars(content))
            keepFirstNumbers(database, *when);
        database.change("INSERT OR IGNORE INTO team (event, team, total, stamp) SELECT event, team, sum(max(best, 0)), min(stamp) "
                        "FROM entry CROSS JOIN score USING (event, player) WHERE team > 0 AND best IS NOT NULL GROUP BY event, team");
    }
    database.setVersion(kTablesVersion);
    together.keep();
}
