// The special event: one at a time, for invited players. The latest games in a row make a total, and the best one counts.
#include "data/records/events.h"
#include "game_server/events.h"
#include "game_server/numbers.h"
#include "game_server/scores.h"
#include "game_server/times.h"

#include <numeric>

namespace {

struct Latest : EventTime {
    const SpecialEvent *event = nullptr;
    bool isRunning(const Call &call) const { return event && call.now < end; }
};

// The one that runs, else the one that ended last: its ranking can still be read.
Latest latest(Call &call) {
    Latest found;
    for (const SpecialEvent &own : call.content.specialEvents)
        if (const EventTime time = eventShown(call, own.when); time.id >= 0 && (!found.event || time.end > found.end))
            found = {time, &own};
    return found;
}

const SpecialEvent *specialEvent(Call &call, std::int32_t id) { return eventOwner(call, call.content.specialEvents, id); }

bool isAtLimit(Call &call, std::int32_t id) {
    const SpecialEvent *own = specialEvent(call, id);
    return !own || (own->games >= 0 && gamesPlayed(call, id) >= own->games);
}

bool isInvited(Call &call, std::int32_t id) {
    const SpecialEvent *own = specialEvent(call, id);
    return own && (own->code.empty() || hasGivenCode(call, id));
}

Answer details(Call &call) {
    const Latest now = latest(call);
    if (!now.isRunning(call))
        return "";
    db_specialevent_detail told;
    told.ID = now.id;
    told.Type = static_cast<std::int32_t>(SPECIALEvtType::NormalMatch);
    told.MjType = now.event->variant;
    told.Setting = payloadPart(now.event->games) + "," + payloadPart(now.event->window);
    told.StartDateTime = now.start.ToString();
    told.EndDateTime = now.end.ToString();
    return told.ToNetString();
}

std::string fields(std::initializer_list<std::string> texts) {
    return ListExtension::ToCSV(std::vector<std::string>(texts), ";");
}

Answer played(Call &call) {
    const std::int32_t id = call.number(0);
    return fields({payloadPart(id), payloadPart(call.id()), payloadPart(gamesPlayed(call, id)), "0", "0", "0",
                   isInvited(call, id) ? "1" : "0"});
}

Answer ownScores(Call &call) {
    const std::int32_t id = call.number(0);
    const Row row =
        call.database.find("SELECT matches, scores, ifnull(best, '') FROM score WHERE event = ? AND player = ?", id, call.id());
    return fields({payloadPart(id), payloadPart(call.id()), "0", "0", row ? row.text(0) : "0", row ? row.text(1) : "",
                   row ? row.text(2) : ""});
}

std::string groupRow(const EventGroup &group) { return fields({"0", "0", group.name().sent(), group.total}); }

Answer groupRanking(Call &call) {
    std::string rows;
    for (const EventGroup &group : rankedGroups(call, latest(call).id))
        addRow(rows, groupRow(group));
    return rows;
}

Answer ownGroupRow(Call &call) {
    const EventGroup own = ownGroup(call, latest(call).id);
    return own.number == 0 ? std::string() : groupRow(own);
}

Answer nothing(Call &) { return ""; }

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::GetSpecialEventDetail, Who::Reads, details},
    {APIRequestFunc::GetSpecialEventPlayerPlayRecord, Who::Reads, played},
    {APIRequestFunc::CheckSpecialEventPlayerInvateCode, Who::Books,
     [](Call &call) {
         const SpecialEvent *own = specialEvent(call, call.number(0));
         return giveCode(call, call.number(0), own ? own->code : "");
     }},
    {APIRequestFunc::UpdateSpecialEventPlayerPlayRecord, Who::Reads, nothing},
    {APIRequestFunc::GetSpecialEventRankRecord, Who::Reads, nothing},
    {APIRequestFunc::GetSpecialEventPlayerRankRecord, Who::Reads, ownScores},
    {APIRequestFunc::CheckSpecialEventPlayCountLimit, Who::Reads,
     [](Call &call) -> Answer { return isAtLimit(call, call.number(0)) ? "1" : "0"; }},
    {APIRequestFunc::GetSpecialEventRankRecord_Limit100, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT 0, 0, name, best FROM score JOIN player ON id = player WHERE event = ? AND best IS NOT NULL "
             "ORDER BY best DESC, score.stamp DESC LIMIT 100",
             latest(call).id);
     }},
    {APIRequestFunc::GetAllSpecialEventRankRecord_ForSelf, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT 0, 0, name, best FROM score JOIN player ON id = player WHERE event = ? AND player = ? AND best IS NOT NULL",
             latest(call).id, call.id());
     }},
    {APIRequestFunc::GetSpecialEventRankRecord_PlayerSingle, Who::Reads,
     [](Call &call) -> Answer { return placeIn(call, latest(call).id); }},
    {APIRequestFunc::GetSpecialEventRankGroupRecord_Limit100, Who::Reads, groupRanking},
    {APIRequestFunc::GetAllSpecialEventRankGroupRecord_ForSelf, Who::Reads, ownGroupRow},
    {APIRequestFunc::GetSpecialEventRankRecord_GroupSingle, Who::Reads,
     [](Call &call) -> Answer { return groupPlace(call, latest(call).id); }},
};

} // namespace

const AnswerRows kSpecialEventCalls = kRows;

std::int32_t joinSpecialEvent(Call &call) {
    const Latest now = latest(call);
    if (!now.isRunning(call) || !isInvited(call, now.id) || isAtLimit(call, now.id))
        return -1;
    countGame(call, now.id, true);
    return now.id;
}

void bookSpecialEvent(Call &call, std::int32_t event, std::int32_t score) {
    const SpecialEvent *own = specialEvent(call, event);
    if (!own)
        return;
    std::vector<int> scores;
    std::int32_t matches = 0, best = kNoScore, stamp = 0;
    if (const Row row =
            call.database.find("SELECT scores, matches, ifnull(best, ?), stamp FROM score WHERE event = ? AND player = ?",
                               kNoScore, event, call.id())) {
        scores = StringExtension::ToIntList(row.text(0), {","}, 0, SplitOptions::RemoveEmptyEntries);
        matches = row.integer(1);
        best = row.integer(2);
        stamp = row.integer(3);
    }
    scores.push_back(score);
    const auto window = static_cast<std::size_t>(own->window);
    if (scores.size() > window)
        scores.erase(scores.begin());
    const int total = std::accumulate(scores.begin(), scores.end(), 0);
    if (scores.size() == window && total > best) {
        best = total;
        stamp = stampOf(call.now);
    }
    call.database.change(
        "INSERT OR REPLACE INTO score (event, player, mode, variant, best, matches, stamp, scores) VALUES (?, ?, 0, ?, nullif(?, ?), ?, ?, ?)",
        event, call.id(), own->variant, best, kNoScore, matches + 1, stamp, ListExtension::ToCSV(scores, ","));
}
