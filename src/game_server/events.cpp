#include "game_server/events.h"

#include "game_server/tries.h"

namespace {

constexpr std::int32_t kGroupSize = 4;

std::int64_t entryValue(Call &call, Sql sql, std::int32_t event) {
    return call.database.number(sql, 0, event, call.id());
}

} // namespace

std::int32_t gamesPlayed(Call &call, std::int32_t event) {
    return static_cast<std::int32_t>(entryValue(call, "SELECT games FROM entry WHERE event = ? AND player = ?", event));
}

bool hasGivenCode(Call &call, std::int32_t event) {
    return entryValue(call, "SELECT code FROM entry WHERE event = ? AND player = ?", event) != 0;
}

Answer giveCode(Call &call, std::int32_t event, std::string_view rightCode) {
    const std::string who = "events " + std::to_string(call.id());
    if (!call.tries.isOpen(who) || rightCode.empty() || upperCase(call.text(1)) != upperCase(rightCode)) {
        call.tries.addWrong(who);
        return APIError::SerialCodeInputError;
    }
    call.database.change("INSERT INTO entry (event, player, code) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET code = 1", event, call.id());
    return "";
}

void countGame(Call &call, std::int32_t event, bool isForGroups) {
    call.database.change("INSERT INTO entry (event, player, games) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET games = games + 1", event, call.id());
    if (isForGroups)
        call.database.change("UPDATE entry SET team = 1 + (SELECT count(*) FROM entry WHERE event = ?1 AND team > 0) / ?3 WHERE event = ?1 AND player = ?2 AND team = 0",
                             event, call.id(), kGroupSize);
}

#define GROUP_TOTALS \
    "SELECT team, sum(best) AS total, min(stamp) AS latest FROM entry JOIN score USING (event, player) WHERE event = ?1 AND team > 0 AND best IS NOT NULL GROUP BY team"

std::vector<EventGroup> rankedGroups(Call &call, std::int32_t event) {
    std::vector<EventGroup> found;
    for (Row row = call.database.find(GROUP_TOTALS " ORDER BY total DESC, latest DESC LIMIT 100", event); row; row.next())
        found.push_back({row.integer(0), row.text(1), row.text(2)});
    return found;
}

EventGroup ownGroup(Call &call, std::int32_t event) {
    EventGroup own{static_cast<std::int32_t>(entryValue(call, "SELECT team FROM entry WHERE event = ? AND player = ?", event))};
    if (const Row row = call.database.find("SELECT total, latest FROM (" GROUP_TOTALS ") WHERE team = ?2", event, own.number)) {
        own.total = row.text(0);
        own.stamp = row.text(1);
    }
    return own;
}

std::string groupPlace(Call &call, std::int32_t event) {
    return std::to_string(call.database.number("WITH totals AS (" GROUP_TOTALS ") SELECT 1 + (SELECT count(*) FROM totals WHERE total > own.total OR "
                                               "(total = own.total AND latest > own.latest)) FROM totals AS own WHERE team = ?2",
                                               -1, event, ownGroup(call, event).number));
}
