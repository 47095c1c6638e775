// The player's statistics, and the rankings by experience and by season score.
#include "game_server/booking.h"
#include "game_server/records.h"
#include "game_server/scores.h"
#include "game_server/seasons.h"

namespace {

// A match that goes on joins the scores of the season that it was begun in, although the next one may run by now.
std::int32_t ownSeason(Call &call, MJ_TYPE variant) {
    const auto match = announced(call);
    const bool isPlayed = match && match->type == SingleGameModeType::SingleMatch && match->variant == variant;
    return isPlayed ? match->event : shownSeason(call, variant);
}

std::string scoreRow(Call &call, MJ_TYPE variant) {
    return call.database.rows(
        "SELECT player, mode, variant, scores, ifnull(best, 'x'), matches FROM score WHERE event = ? AND player = ?",
        ownSeason(call, variant), call.id());
}

Answer allOwnScores(Call &call) {
    std::string rows;
    for (const MJ_TYPE variant : kSeasonVariants)
        if (variant != MJ_TYPE::ZUNGJUNG) // whose rows have another form
            addRow(rows, scoreRow(call, variant));
    return rows;
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::GetRecordList, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows("SELECT line FROM record WHERE player = ? ORDER BY mode, variant", call.id());
     }},
    {APIRequestFunc::GetRecord, Who::Reads,
     [](Call &call) -> Answer { return lineOf(playRecord(call, call.kind(0, GameMode::Single), call.kind(1, MJ_TYPE::Korvane))); }},
    {APIRequestFunc::GetFanList, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows("SELECT variant, pattern, wins FROM pattern WHERE player = ?", call.id());
     }},
    {APIRequestFunc::GetFan, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows("SELECT variant, pattern, wins FROM pattern WHERE player = ? AND variant = ?", call.id(),
                                   call.kind<MJ_TYPE>(1));
     }},
    {APIRequestFunc::GetScoreList, Who::Reads, allOwnScores},
    {APIRequestFunc::GetScore, Who::Reads, [](Call &call) -> Answer { return scoreRow(call, call.kind<MJ_TYPE>(1)); }},

    // The best record of each player, whatever the mode and variant.
    {APIRequestFunc::GetLeaderboard_Exp, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows("SELECT id, name, mode, variant, experience, stamp FROM player WHERE experience > 0 "
                                   "ORDER BY experience DESC, stamp DESC LIMIT 100");
     }},
    {APIRequestFunc::GetLeaderboard_Exp_Self, Who::Reads,
     [](Call &call) -> Answer {
         return call.places.placeIn(
             "levels", call.database.find("SELECT experience, stamp FROM player WHERE id = ? AND experience > 0", call.id()),
             [&](const Standing &from, std::int64_t skipped) {
                 return call.database.find("SELECT experience, stamp FROM player WHERE experience > 0 AND (experience, stamp) <= (?, ?) "
                                           "ORDER BY experience DESC, stamp DESC LIMIT -1 OFFSET ?",
                                           from.score, from.stamp, skipped);
             });
     }},
    {APIRequestFunc::GetLeaderboard_Exp_With_MjType, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT player, name, record.mode, record.variant, record.experience, record.stamp FROM record JOIN player ON id = player "
             "WHERE record.mode = ? AND record.variant = ? AND record.experience > 0 "
             "ORDER BY record.experience DESC, record.stamp DESC LIMIT 100",
             call.kind<GameMode>(0), call.kind<MJ_TYPE>(1));
     }},
    {APIRequestFunc::GetLeaderboard_Exp_With_MjType_Self, Who::Reads,
     [](Call &call) -> Answer {
         const auto mode = call.kind<GameMode>(0);
         const auto variant = call.kind<MJ_TYPE>(1);
         return call.places.placeIn(
             "levels " + payloadPart(mode) + "," + payloadPart(variant),
             call.database.find("SELECT experience, stamp FROM record WHERE player = ? AND mode = ? AND variant = ? AND experience > 0",
                                call.id(), mode, variant),
             [&](const Standing &from, std::int64_t skipped) {
                 return call.database.find("SELECT experience, stamp FROM record WHERE mode = ? AND variant = ? AND experience > 0 AND "
                                           "(experience, stamp) <= (?, ?) ORDER BY experience DESC, stamp DESC LIMIT -1 OFFSET ?",
                                           mode, variant, from.score, from.stamp, skipped);
             });
     }},
    {APIRequestFunc::GetLeaderboard_Score, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT player, name, scores, best, matches, score.stamp FROM score JOIN player ON id = player "
             "WHERE event = ? AND best IS NOT NULL ORDER BY best DESC, score.stamp DESC LIMIT 100",
             shownSeason(call, call.kind<MJ_TYPE>(1)));
     }},
    {APIRequestFunc::GetLeaderboard_Score_Self, Who::Reads,
     [](Call &call) -> Answer { return placeIn(call, shownSeason(call, call.kind<MJ_TYPE>(1))); }},
};

} // namespace

const AnswerRows kRecordCalls = kRows;
