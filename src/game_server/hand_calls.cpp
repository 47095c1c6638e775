// Rankings of single winning hands, of a day, a week and a month, and the players who hold a pattern. Each hand comes with
// the record of its match, so that others can watch it.
#include "game_server/call.h"
#include "game_server/times.h"
#include "table/engine/replayed_hand.h"

#include <algorithm>

namespace {

constexpr int kListed = 10; // players whose hands close a day's ranking to lower ones; hands of one player in a ranking
constexpr std::size_t kLongestReplay = 64 << 10;
constexpr std::int32_t kNewest = 0; // stamps count down

std::int32_t firstStamp(const Call &call, Period period) { return stampOf(startOf(period, call.now)); }

// The tenth player's best hand of the day; 0 while there is room.
std::int32_t threshold(Call &call, MJ_TYPE variant) {
    return call.database.integer("SELECT max(fan) FROM hand WHERE variant = ? AND stamp BETWEEN ? AND ? "
                                 "GROUP BY player ORDER BY 1 DESC LIMIT 1 OFFSET ?",
                                 0, variant, kNewest, firstStamp(call, Period::Day), kListed - 1);
}

struct Hand {
    MJ_TYPE variant = MJ_TYPE::Korvane;
    std::int32_t fan = 0;
    std::vector<std::int32_t> patterns;
    std::string replay;
};

// Whoever watches the hand reads the names, so nobody writes his own text there. True where one had to change.
bool hasNewNames(Call &call, std::vector<BattlePlayer> &players) {
    bool isNew = false;
    for (std::size_t seat = 0; seat < players.size(); ++seat) {
        std::string &name = players[seat].Name;
        std::string allowed = seat == 0 ? call.player.profile.GetUTF8NameToStr() : call.computerNames.allowed(name, seat);
        isNew |= name != allowed;
        name = std::move(allowed);
    }
    return isNew;
}

// The hand that the player's record ends with, which others can watch. It is played again, and what comes out counts.
std::optional<Hand> wonHand(Call &call, MJ_TYPE variant, std::string replay) {
    const auto match = replay.size() <= kLongestReplay ? BattleData::read(replay).record : nullptr;
    if (!match || match->players.empty() || match->players[0].PlayerId != call.id() || match->mjType != variant)
        return std::nullopt;
    if (hasNewNames(call, match->players))
        replay = BattleData::write(*match); // before the hand settles its points
    const ReplayedHand played(match);
    const Player &winner = played.table().player[0];
    if (!played.isWhole() || !winner.isWinner)
        return std::nullopt;
    Hand hand{variant, winner.max_win_hand.total_fan, {}, std::move(replay)};
    for (const Pattern &pattern : winner.max_win_hand.pattern)
        hand.patterns.push_back(pattern.id);
    return hand;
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

// No ranking lists more of one player: nobody fills it alone, nor the disk.
void keepBest(Call &call, MJ_TYPE variant) {
    std::int32_t shorter = kNewest - 1; // what the periods before list stays
    for (const Period period : {Period::Day, Period::Week, Period::Month}) {
        const std::int32_t first = firstStamp(call, period);
        call.database.change("DELETE FROM hand WHERE stamp > ? AND id IN (SELECT id FROM hand WHERE variant = ? AND player = ? AND stamp <= ? "
                             "ORDER BY fan DESC, stamp DESC LIMIT -1 OFFSET ?)",
                             shorter, variant, call.id(), first, kListed);
        shorter = std::max(shorter, first);
    }
}

// A game that ended before it heard the answer sends its hand again.
bool isListed(Call &call, const Hand &hand) {
    return call.database.number("SELECT 1 FROM hand WHERE variant = ? AND player = ? AND replay = ?", 0, hand.variant, call.id(),
                                hand.replay) != 0;
}

Answer enterHand(Call &call) {
    const auto variant = call.kind<MJ_TYPE>(0);
    const std::int32_t needed = threshold(call, variant);
    if (call.number(2) <= needed)
        return "";
    const auto hand = wonHand(call, variant, call.text(4));
    if (!hand)
        return kRefused;
    if (hand->fan <= needed || isListed(call, *hand))
        return "";
    forgetOld(call, variant);
    const std::int32_t pattern = hand->patterns.empty() ? 0 : hand->patterns.front();
    call.database.change("INSERT INTO hand (player, variant, fan, pattern, stamp, replay) VALUES (?, ?, ?, ?, ?, ?)", call.id(),
                         hand->variant, hand->fan, std::to_string(pattern), stampOf(call.now), hand->replay);
    keepBest(call, variant);
    crown(call, *hand);
    crownPattern(call, *hand, pattern);
    if (isListed(call, *hand)) {
        call.player.profile.HighestRankPopup = 1;
        call.player.save();
    }
    return "";
}

Answer enterPattern(Call &call) {
    const std::int32_t pattern = call.number(1);
    const auto hand = wonHand(call, call.kind<MJ_TYPE>(0), call.text(2));
    if (!hand)
        return kRefused;
    if (std::ranges::count(hand->patterns, pattern))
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
