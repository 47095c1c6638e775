// Rankings of single winning hands, of a day, a week and a month, and the players who hold a pattern. Each hand comes with
// the record of its match, so that others can watch it.
#include "game_server/call.h"
#include "game_server/times.h"
#include "table/record/battle_data.h"
#include "table/record/match_bounds.h"

#include <algorithm>

namespace {

constexpr int kListed = 10;         // hands that close a day's ranking to lower ones
constexpr std::int32_t kNewest = 0; // stamps count down

std::int32_t firstStamp(const Call &call, Period period) { return stampOf(startOf(period, call.now)); }

// The tenth hand of the day; 0 while there is room.
std::int32_t threshold(Call &call, MJ_TYPE variant) {
    return call.database.integer(
        "SELECT fan FROM hand WHERE variant = ? AND stamp BETWEEN ? AND ? ORDER BY fan DESC LIMIT 1 OFFSET ?", 0, variant,
        kNewest, firstStamp(call, Period::Day), kListed - 1);
}

struct Hand {
    MJ_TYPE variant = MJ_TYPE::Korvane;
    std::int32_t fan = 0;
    std::vector<std::int32_t> patterns;
    std::string replay;
};

// The last win in the record of the player's own match, which others can watch. What it is worth stands there.
std::optional<Hand> lastWin(Call &call, MJ_TYPE variant, std::string replay) {
    const auto match = BattleData::read(replay).record;
    if (!match || match->players.empty() || match->players[0].PlayerId != call.id() || match->lastGame.ordering.empty() ||
        match->mjType != variant || match->fanRecord.empty() ||
        match->fanRecord.back() > mostFan(match->mjType))
        return std::nullopt;
    const auto &won = match->patternRecord;
    const auto count = std::clamp<std::ptrdiff_t>(match->current_patternRecord, 0, std::ssize(won));
    return Hand{variant, match->fanRecord.back(), {won.end() - count, won.end()}, std::move(replay)};
}

void crown(Call &call, const Hand &hand) {
    const std::int32_t stamp = stampOf(call.now);
    for (const Period period : {Period::Day, Period::Week, Period::Month})
        call.database.change(
            "INSERT INTO champion (period, start, variant, player, fan, stamp) VALUES (?, ?, ?, ?, ?, ?) "
            "ON CONFLICT DO UPDATE SET player = excluded.player, fan = excluded.fan, stamp = excluded.stamp WHERE excluded.fan > fan",
            period, startOf(period, call.now).ToString(), hand.variant, call.id(), hand.fan, stamp);
}

void crownPattern(Call &call, const Hand &hand, std::int32_t pattern) {
    const auto patterns = call.content.kingPatterns.find(hand.variant);
    if (patterns != call.content.kingPatterns.end() && std::count(patterns->second.begin(), patterns->second.end(), pattern))
        call.database.change(
            "INSERT INTO pattern_king (variant, pattern, player, fan, stamp, replay) VALUES (?, ?, ?, ?, ?, ?) "
            "ON CONFLICT DO UPDATE SET player = excluded.player, fan = excluded.fan, stamp = excluded.stamp, replay = excluded.replay "
            "WHERE excluded.fan > fan",
            hand.variant, pattern, call.id(), hand.fan, stampOf(call.now), hand.replay);
}

// Replays of months that nobody can list any more.
void forgetOld(Call &call, MJ_TYPE variant) {
    call.database.change("DELETE FROM hand WHERE variant = ? AND stamp > ?", variant,
                         stampOf(startOf(Period::Month, call.now) - std::chrono::days(7)));
}

// A game that ended before it heard the answer sends its hand again.
bool isListed(Call &call, const Hand &hand) {
    return call.database.number("SELECT 1 FROM hand WHERE variant = ? AND player = ? AND replay = ?", 0, hand.variant, call.id(),
                                hand.replay) != 0;
}

Answer enterHand(Call &call) {
    const auto variant = call.kind<MJ_TYPE>(0);
    const std::int32_t needed = threshold(call, variant);
    const auto hand = call.number(2) > needed ? lastWin(call, variant, call.text(4)) : std::nullopt;
    if (!hand || hand->fan <= needed || isListed(call, *hand))
        return "";
    forgetOld(call, variant);
    const std::int32_t pattern = hand->patterns.empty() ? 0 : hand->patterns.front();
    call.database.change("INSERT INTO hand (player, variant, fan, pattern, stamp, replay) VALUES (?, ?, ?, ?, ?, ?)", call.id(),
                         hand->variant, hand->fan, std::to_string(pattern), stampOf(call.now), hand->replay);
    crown(call, *hand);
    crownPattern(call, *hand, pattern);
    call.player.profile.HighestRankPopup = 1;
    call.player.save();
    return "";
}

Answer enterPattern(Call &call) {
    const std::int32_t pattern = call.number(1);
    if (const auto hand = lastWin(call, call.kind<MJ_TYPE>(0), call.text(2)); hand && std::ranges::count(hand->patterns, pattern))
        crownPattern(call, *hand, pattern);
    return "";
}

Answer popup(Call &call) {
    const bool isNew = std::exchange(call.player.profile.HighestRankPopup, 0) != 0;
    if (isNew)
        call.player.save();
    return isNew ? "1" : "0";
}

Answer replay(Call &call) {
    const Row row = call.database.find("SELECT replay FROM hand WHERE variant = ? AND stamp = ? AND player = ? AND fan = ?",
                                       call.kind<MJ_TYPE>(0), call.number(4), call.number(2), call.number(3));
    return row ? row.text(0) : std::string();
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::Get_Fan_Daily_Rank_Ten_Fan, Who::Reads,
     [](Call &call) -> Answer { return std::to_string(threshold(call, call.kind<MJ_TYPE>(0))); }},
    {APIRequestFunc::Insert_Fan_Temp_Rank_Record, Who::Books, enterHand},
    {APIRequestFunc::Get_Fan_Record_replay_string, Who::Reads, replay},
    {APIRequestFunc::Get_Fan_Rank_Record, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT row_number() OVER (ORDER BY fan DESC, hand.stamp DESC), player, name, fan, pattern, hand.stamp, 0 "
             "FROM hand JOIN player ON player.id = player WHERE hand.variant = ? AND hand.stamp BETWEEN ? AND ? "
             "ORDER BY fan DESC, hand.stamp DESC LIMIT 100",
             call.kind<MJ_TYPE>(1), kNewest, firstStamp(call, call.kind<Period>(0)));
     }},
    {APIRequestFunc::Get_Fan_Top_Rank_Record, Who::Reads,
     [](Call &call) -> Answer {
         const auto period = call.kind<Period>(0);
         return call.database.rows(
             "SELECT player, name, count(*), min(champion.stamp) FROM champion JOIN player ON id = player "
             "WHERE period = ? AND champion.variant = ? AND start < ? GROUP BY player ORDER BY count(*) DESC, min(champion.stamp) DESC LIMIT 100",
             period, call.kind<MJ_TYPE>(1), startOf(period, call.now).ToString());
     }},
    {APIRequestFunc::Get_Fan_Recent_Rank_Record, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows("SELECT player, name, fan, pattern, hand.stamp, 0 FROM hand JOIN player ON player.id = player "
                                   "WHERE hand.variant = ? AND hand.stamp BETWEEN ? AND ? ORDER BY hand.stamp LIMIT 100",
                                   call.kind<MJ_TYPE>(1), kNewest, firstStamp(call, call.kind<Period>(0)));
     }},
    {APIRequestFunc::Get_Fan_RecentRank_Record_replay_string, Who::Reads, replay},
    {APIRequestFunc::HighestFanRankNotification, Who::Books, popup},

    {APIRequestFunc::Get_Pattern_King_Rank, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT player, name, pattern, pattern_king.stamp FROM pattern_king JOIN player ON id = player "
             "WHERE pattern_king.variant = ? ORDER BY pattern",
             call.kind<MJ_TYPE>(0));
     }},
    {APIRequestFunc::Get_Pattern_King_Top_Rank, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT player, name, count(*), min(pattern_king.stamp) FROM pattern_king JOIN player ON id = player "
             "WHERE pattern_king.variant = ? GROUP BY player ORDER BY count(*) DESC, min(pattern_king.stamp) DESC LIMIT 100",
             call.kind<MJ_TYPE>(0));
     }},
    {APIRequestFunc::Get_Pattern_King_Rank_Replay_string, Who::Reads,
     [](Call &call) -> Answer {
         const Row row = call.database.find("SELECT replay FROM pattern_king WHERE variant = ? AND pattern = ?", call.kind<MJ_TYPE>(0),
                                            call.number(1));
         return row ? row.text(0) : std::string();
     }},
    {APIRequestFunc::Insert_Pattern_King_Rank_Record, Who::Books, enterPattern},
    {APIRequestFunc::Get_Pattern_King_Pattern_List, Who::Reads,
     [](Call &call) -> Answer {
         const auto patterns = call.content.kingPatterns.find(call.kind<MJ_TYPE>(0));
         return patterns == call.content.kingPatterns.end() ? std::string() : ListExtension::ToCSV(patterns->second, "#");
     }},
};

} // namespace

const AnswerRows kHandCalls = kRows;
