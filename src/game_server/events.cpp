#include "game_server/events.h"

namespace {

constexpr std::int32_t kGroupSize = 4;

std::int64_t entryValue(Call &call, Sql sql, std::int32_t event) { return call.database.number(sql, 0, event, call.id()); }

} // namespace

std::int32_t gamesPlayed(Call &call, std::int32_t event) {
    return static_cast<std::int32_t>(entryValue(call, "SELECT games FROM entry WHERE event = ? AND player = ?", event));
}

bool hasGivenCode(Call &call, std::int32_t event) {
    return entryValue(call, "SELECT code FROM entry WHERE event = ? AND player = ?", event) != 0;
}

Answer giveCode(Call &call, std::int32_t event, std::string_view rightCode) {
    const auto isRight = [&] { return !rightCode.empty() && upperCase(call.text(1)) == upperCase(rightCode); };
    if (!call.tries.isRight(call.guesses("event codes"), isRight))
        return APIError::SerialCodeInputError;
    call.database.change("INSERT INTO entry (event, player, code) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET code = 1", event,
                         call.id());
    return "";
}

void countGame(Call &call, std::int32_t event, bool isForGroups) {
    call.database.change("INSERT INTO entry (event, player, games) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET games = games + 1",
                         event, call.id());
    if (!isForGroups || ownGroup(call, event).number > 0)
        return;
    const std::int64_t last = call.database.number("SELECT max(team) FROM entry WHERE event = ?", 0, event);
    const std::int64_t size = call.database.number("SELECT count(*) FROM entry WHERE event = ? AND team = ?", 0, event, last);
    call.database.change("UPDATE entry SET team = ? WHERE event = ? AND player = ?",
                         last == 0 || size >= kGroupSize ? last + 1 : last, event, call.id());
}

void bookGroup(Call &call, std::int32_t event) {
    if (const std::int32_t own = ownGroup(call, event).number; own > 0)
        call.database.change(
            "INSERT OR REPLACE INTO team (event, team, total, stamp) SELECT ?1, ?2, sum(max(best, 0)), min(stamp) "
            "FROM entry CROSS JOIN score USING (event, player) WHERE event = ?1 AND team = ?2 AND best IS NOT NULL HAVING count(*) > 0",
            event, own);
}

std::vector<EventGroup> rankedGroups(Call &call, std::int32_t event) {
    std::vector<EventGroup> found;
    for (Row row = call.database.find(
             "SELECT team, total, stamp FROM team WHERE event = ? ORDER BY total DESC, stamp DESC LIMIT 100", event);
         row; row.next())
        found.push_back({row.integer(0), row.text(1), row.text(2)});
    return found;
}

EventGroup ownGroup(Call &call, std::int32_t event) {
    const Row row = call.database.find(
        "SELECT entry.team, ifnull(total, 'x'), ifnull(stamp, 0) FROM entry LEFT JOIN team USING (event, team) WHERE event = ? AND player = ?",
        event, call.id());
    return row ? EventGroup{row.integer(0), row.text(1), row.text(2)} : EventGroup{};
}

std::string groupPlace(Call &call, std::int32_t event) {
    const std::int32_t own = ownGroup(call, event).number;
    return call.places.placeIn(
        "groups of " + std::to_string(event), call.database.find("SELECT total, stamp FROM team WHERE event = ? AND team = ?", event, own),
        [&](const Standing &from, std::int64_t skipped) {
            return call.database.find("SELECT total, stamp FROM team WHERE event = ? AND (total, stamp) <= (?, ?) "
                                      "ORDER BY total DESC, stamp DESC LIMIT -1 OFFSET ?",
                                      event, from.score, from.stamp, skipped);
        });
}
