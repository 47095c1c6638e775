#include "game_server/booking.h"

#include "base/log.h"
#include "data/records/finished_match.h"
#include "game_server/events.h"
#include "game_server/mails.h"
#include "game_server/records.h"
#include "game_server/scores.h"
#include "game_server/shown.h"
#include "table/record/match_bounds.h"

#include <algorithm>

namespace {

bool isQuit(const MatchLine &line) { return line.place < 1 || line.place > 4; }

// A result of another match is none of this one. Who quits is not asked which match he means: another device knows only
// that there is one.
bool belongsTo(MatchLine &line, const AnnouncedMatch &match) {
    const bool isThis = kindOf<SingleGameModeType>(line.type) == match.type && kindOf<MJ_TYPE>(line.variant) == match.variant &&
                        (line.event == match.event || match.type != SingleGameModeType::EventMatch);
    if (isThis || !isQuit(line))
        return isThis;
    line = {};
    return true;
}

SinglePlayResult resultOf(const MatchLine &line, const AnnouncedMatch &match) {
    SinglePlayResult result;
    result.singleGameModeType = match.type;
    result.mjType = match.variant;
    result.leading = isQuit(line) ? -1 : line.place;
    result.point = line.points;
    result.Tsumo = std::max(line.tsumo, 0);
    result.Ron = std::max(line.ron, 0);
    result.Lose = std::max(line.lose, 0);
    result.fanRecord = line.fans;
    result.patternRecord = line.patterns;
    return result;
}

void bookStatistics(Call &call, const MatchLine &line, const AnnouncedMatch &match) {
    db_ply_record record = playRecord(call, GameMode::Single, match.variant);
    bookMatch(record, resultOf(line, match));
    savePlayRecord(call, record);
    for (const std::int32_t pattern : line.patterns)
        if (isPattern(match.variant, pattern))
            call.database.change(
                "INSERT INTO pattern (player, variant, pattern, wins) VALUES (?, ?, ?, 1) ON CONFLICT DO UPDATE SET wins = wins + 1",
                call.id(), match.variant, pattern);
}

// Nobody gains a score by leaving a match; a season takes some for it.
std::int32_t mostForQuitting(const AnnouncedMatch &match) {
    const auto most = ScoreWindow::MatchMinPunishScore.find(match.variant);
    const bool isSeason = match.type == SingleGameModeType::SingleMatch;
    return isSeason && most != ScoreWindow::MatchMinPunishScore.end() ? most->second : 0;
}

void bookEventScore(Call &call, const MatchLine &line, const AnnouncedMatch &match) {
    if (match.event < 0)
        return;
    std::int32_t score = scoreOf(match.variant, line.points);
    if (isQuit(line))
        score = std::min(score, mostForQuitting(match));
    if (match.type == SingleGameModeType::EventPlay)
        bookSpecialEvent(call, match.event, score);
    else
        bookScore(call, match.event, match.variant, score, match.type == SingleGameModeType::EventMatch);
    bookGroup(call, match.event);
}

void bookBalances(Call &call, const MatchLine &line, const AnnouncedMatch &match) {
    db_ply_info &profile = call.player.profile;
    const auto use = [&](CurrencyType hints, std::int32_t used) {
        profile.UseAmount(hints, std::clamp(used, 0, std::max(profile.GetAmount(hints), 0)));
    };
    use(CurrencyType::Advice01, line.hints);
    use(CurrencyType::Advice02, line.otherHints);
    profile.AddAmount(CurrencyType::Coin, call.content.game.SingleMode_CoinReward(match.type, line.place));
}

void welcome(Call &call) {
    if (!call.database.number("SELECT 1 FROM record WHERE player = ? LIMIT 1", 0, call.id()))
        sendMail(call, call.id(), MailType::FirstMatch);
}

// The list that the match was chosen from has done its service.
void close(Call &call, const AnnouncedMatch &match) {
    call.player.save();
    call.database.change("DELETE FROM announced WHERE id = ?", match.id);
    if (match.type == SingleGameModeType::SingleMatch)
        notePlayed(call, APIRequestFunc::GetEventInfo, match.event, match.device);
    if (match.type == SingleGameModeType::EventMatch)
        notePlayed(call, APIRequestFunc::GetNameTourment_EventInformation, match.event, match.device);
}

std::optional<AnnouncedMatch> matchOf(Call &call, bool orElsewhere) {
    const Row row = call.database.find(
        "SELECT type, variant, event, id, announced.device FROM device JOIN announced ON id = plays "
        "WHERE device.player = ? AND password = ? AND elsewhere <= ?",
        call.id(), call.device(), orElsewhere);
    if (!row)
        return std::nullopt;
    return AnnouncedMatch{kindOf<SingleGameModeType>(row.integer(0)), kindOf<MJ_TYPE>(row.integer(1)), row.integer(2), row.number(3),
                          row.text(4)};
}

} // namespace

void announce(Call &call, const AnnouncedMatch &match) {
    call.database.change("INSERT OR REPLACE INTO announced (player, device, type, variant, event) VALUES (?, ?, ?, ?, ?)", call.id(),
                         call.device(), match.type, match.variant, match.event);
    call.database.change("UPDATE device SET plays = ?, elsewhere = 0 WHERE player = ? AND password = ?", call.database.newestId(), call.id(),
                         call.device());
    call.player.save();
}

std::optional<AnnouncedMatch> announced(Call &call) { return matchOf(call, false); }

bool isAnnounced(Call &call, const AnnouncedMatch &match) {
    const auto own = announced(call);
    return own && own->device == call.device() && own->type == match.type && own->variant == match.variant &&
           (match.event == -1 || match.event == own->event);
}

void lookElsewhere(Call &call) {
    call.database.change("UPDATE device SET plays = ifnull((SELECT max(id) FROM announced WHERE player = ?1), 0), elsewhere = 1 "
                         "WHERE player = ?1 AND password = ?2 AND (elsewhere = 1 OR NOT EXISTS (SELECT 1 FROM announced WHERE id = plays))",
                         call.id(), call.device());
}

void tellMatch(Call &call, const std::string &device) {
    const Row row = call.database.find(
        "SELECT type, variant, elsewhere FROM device JOIN announced ON id = plays WHERE device.player = ? AND password = ?", call.id(), device);
    if (!row)
        return;
    db_ply_info &profile = call.player.profile;
    profile.Playing_GameModeType = row.integer(0);
    profile.Playing_MJ_Type = kindOf<MJ_TYPE>(row.integer(1));
    // A match that the device knows is told as it stands there, and goes on. Another device's must not be taken for one of the
    // same kind that was begun here and has ended since: it agrees with nothing, and the player is asked.
    profile.Playing_GameMode = row.integer(2) ? GameMode::None : GameMode::Single;
}

Answer bookReport(Call &call) {
    auto line = MatchLine::read(call.request.payload);
    const auto match = line ? matchOf(call, isQuit(*line)) : std::nullopt;
    if (!match || !belongsTo(*line, *match))
        return "";
    if (const std::string wrong = isQuit(*line) ? "" : impossibility(*line); !wrong.empty()) {
        Log::warning("a match of player " + std::to_string(call.id()) + " is not booked: " + wrong);
        close(call, *match);
        Answer refusal(kRefused);
        refusal.keepsChanges = true;
        return refusal;
    }
    welcome(call);
    bookStatistics(call, *line, *match);
    bookEventScore(call, *line, *match);
    bookBalances(call, *line, *match);
    close(call, *match);
    return "";
}
