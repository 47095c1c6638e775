// Rankings of single winning hands, of a day, a week and a month, and the players who hold a pattern. Each hand comes with
// the record of its match, so that others can watch it.
#include "game_server/call.h"
#include "game_server/times.h"
#include "table/record/battle_data.h"

#include <algorithm>

namespace {

constexpr int kListed = 10;         // hands that close a day's ranking to lower ones
constexpr std::int32_t kNewest = 0; // stamps count down

std::int32_t firstStamp(const Call &call, std::int32_t period) { return stampOf(startOf(static_cast<Period>(period), call.now)); }

// The tenth hand of the day; 0 while there is room.
std::int32_t threshold(Call &call, std::int32_t variant) {
    return call.database.integer(
        "SELECT fan FROM hand WHERE variant = ? AND stamp BETWEEN ? AND ? ORDER BY fan DESC LIMIT 1 OFFSET ?", 0, variant,
        kNewest, firstStamp(call, static_cast<std::int32_t>(Period::Day)), kListed - 1);
}

struct Hand {
    std::int32_t variant = 0, fan = 0;
    std::string pattern, replay;
};

// Only a match that can be watched counts.
bool canBeWatched(const Hand &hand) {
    const BattleData::Read read = BattleData::read(hand.replay);
    return read.record && !read.record->players.empty() && !read.record->lastGame.ordering.empty() &&
           static_cast<std::int32_t>(read.record->mjType) == hand.variant;
}

void crown(Call &call, const Hand &hand) {
    const std::int32_t stamp = stampOf(call.now);
    for (const Period period : {Period::Day, Period::Week, Period::Month})
        call.database.change(
            "INSERT INTO champion (period, start, variant, player, fan, stamp) VALUES (?, ?, ?, ?, ?, ?) "
            "ON CONFLICT DO UPDATE SET player = excluded.player, fan = excluded.fan, stamp = excluded.stamp WHERE excluded.fan > fan",
            static_cast<std::int32_t>(period), startOf(period, call.now).ToString(), hand.variant, call.id(), hand.fan, stamp);
}

void crownPattern(Call &call, const Hand &hand) {
    const auto patterns = call.content.kingPatterns.find(hand.variant);
    const std::int32_t pattern = StringExtension::ToInt32(hand.pattern, 0);
    if (patterns != call.content.kingPatterns.end() && std::count(patterns->second.begin(), patterns->second.end(), pattern))
        call.database.change(
            "INSERT INTO pattern_king (variant, pattern, player, fan, stamp, replay) VALUES (?, ?, ?, ?, ?, ?) "
            "ON CONFLICT DO UPDATE SET player = excluded.player, fan = excluded.fan, stamp = excluded.stamp, replay = excluded.replay "
            "WHERE excluded.fan > fan",
            hand.variant, pattern, call.id(), hand.fan, stampOf(call.now), hand.replay);
}

// Replays of months that nobody can list any more.
void forgetOld(Call &call) {
    call.database.change("DELETE FROM hand WHERE variant = ? AND stamp > ?", call.number(0),
                         stampOf(startOf(Period::Month, call.now) - std::chrono::days(7)));
}

Answer enterHand(Call &call) {
    const Hand hand{call.number(0), call.number(2, 0), call.text(3), call.text(4)};
    if (hand.fan <= threshold(call, hand.variant) || !canBeWatched(hand))
        return "";
    forgetOld(call);
    call.database.change("INSERT INTO hand (player, variant, fan, pattern, stamp, replay) VALUES (?, ?, ?, ?, ?, ?)", call.id(),
                         hand.variant, hand.fan, std::to_string(StringExtension::ToInt32(hand.pattern, 0)), stampOf(call.now),
                         hand.replay);
    crown(call, hand);
    crownPattern(call, hand);
    call.player.profile.HighestRankPopup = 1;
    call.player.save();
    return "";
}

Answer enterPattern(Call &call) {
    Hand hand{call.number(0), 0, call.text(1), call.text(2)};
    if (!canBeWatched(hand))
        return "";
    hand.fan = BattleData::read(hand.replay).record->getMaxFan();
    crownPattern(call, hand);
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
                                       call.number(0), call.number(4), call.number(2), call.number(3));
    return row ? row.text(0) : std::string();
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::Get_Fan_Daily_Rank_Ten_Fan, Who::Reads,
     [](Call &call) -> Answer { return std::to_string(threshold(call, call.number(0))); }},
    {APIRequestFunc::Insert_Fan_Temp_Rank_Record, Who::Books, enterHand},
    {APIRequestFunc::Get_Fan_Record_replay_string, Who::Reads, replay},
    {APIRequestFunc::Get_Fan_Rank_Record, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT row_number() OVER (ORDER BY fan DESC, hand.stamp DESC), player, name, fan, pattern, hand.stamp, 0 "
             "FROM hand JOIN player ON player.id = player WHERE hand.variant = ? AND hand.stamp BETWEEN ? AND ? "
             "ORDER BY fan DESC, hand.stamp DESC LIMIT 100",
             call.number(1), kNewest, firstStamp(call, call.number(0)));
     }},
    {APIRequestFunc::Get_Fan_Top_Rank_Record, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT player, name, count(*), min(champion.stamp) FROM champion JOIN player ON id = player "
             "WHERE period = ? AND champion.variant = ? AND start < ? GROUP BY player ORDER BY count(*) DESC, min(champion.stamp) DESC LIMIT 100",
             call.number(0), call.number(1), startOf(static_cast<Period>(call.number(0)), call.now).ToString());
     }},
    {APIRequestFunc::Get_Fan_Recent_Rank_Record, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows("SELECT player, name, fan, pattern, hand.stamp, 0 FROM hand JOIN player ON player.id = player "
                                   "WHERE hand.variant = ? AND hand.stamp BETWEEN ? AND ? ORDER BY hand.stamp LIMIT 100",
                                   call.number(1), kNewest, firstStamp(call, call.number(0)));
     }},
    {APIRequestFunc::Get_Fan_RecentRank_Record_replay_string, Who::Reads, replay},
    {APIRequestFunc::HighestFanRankNotification, Who::Books, popup},

    {APIRequestFunc::Get_Pattern_King_Rank, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT player, name, pattern, pattern_king.stamp FROM pattern_king JOIN player ON id = player "
             "WHERE pattern_king.variant = ? ORDER BY pattern",
             call.number(0));
     }},
    {APIRequestFunc::Get_Pattern_King_Top_Rank, Who::Reads,
     [](Call &call) -> Answer {
         return call.database.rows(
             "SELECT player, name, count(*), min(pattern_king.stamp) FROM pattern_king JOIN player ON id = player "
             "WHERE pattern_king.variant = ? GROUP BY player ORDER BY count(*) DESC, min(pattern_king.stamp) DESC LIMIT 100",
             call.number(0));
     }},
    {APIRequestFunc::Get_Pattern_King_Rank_Replay_string, Who::Reads,
     [](Call &call) -> Answer {
         const Row row = call.database.find("SELECT replay FROM pattern_king WHERE variant = ? AND pattern = ?", call.number(0),
                                            call.number(1));
         return row ? row.text(0) : std::string();
     }},
    {APIRequestFunc::Insert_Pattern_King_Rank_Record, Who::Books, enterPattern},
    {APIRequestFunc::Get_Pattern_King_Pattern_List, Who::Reads,
     [](Call &call) -> Answer {
         const auto patterns = call.content.kingPatterns.find(call.number(0));
         return patterns == call.content.kingPatterns.end() ? std::string() : ListExtension::ToCSV(patterns->second, "#");
     }},
};

} // namespace

const AnswerRows kHandCalls = kRows;
