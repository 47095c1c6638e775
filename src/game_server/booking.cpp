#include "game_server/booking.h"

#include "calls/match_line.h"
#include "game_server/events.h"
#include "game_server/mails.h"
#include "game_server/records.h"
#include "game_server/scores.h"

#include <algorithm>

namespace {

bool isQuit(const MatchReport &report) { return report.result.leading == -1; }

SingleGameModeType typeOf(const AnnouncedMatch &match) { return static_cast<SingleGameModeType>(match.type); }

// A result of another match is none of this one. Who quits is not asked which match he means: another device knows only
// that there is one.
bool belongsTo(MatchReport &report, const AnnouncedMatch &match) {
    SinglePlayResult &result = report.result;
    const auto variant = static_cast<MJ_TYPE>(match.variant);
    const bool isThis = result.singleGameModeType == typeOf(match) && result.mjType == variant &&
                        (report.event == match.event || result.singleGameModeType != SingleGameModeType::EventMatch);
    if (isThis || !isQuit(report))
        return isThis;
    report = {};
    report.result.singleGameModeType = typeOf(match);
    report.result.mjType = variant;
    return true;
}

void bookStatistics(Call &call, const MatchReport &report, const AnnouncedMatch &match) {
    db_ply_record record = playRecord(call, 0, match.variant);
    bookMatch(record, report.result);
    savePlayRecord(call, record);
    for (const std::int32_t pattern : report.result.patternRecord)
        call.database.change(
            "INSERT INTO pattern (player, variant, pattern, wins) VALUES (?, ?, ?, 1) ON CONFLICT DO UPDATE SET wins = wins + 1",
            call.id(), match.variant, pattern);
}

void bookEventScore(Call &call, const MatchReport &report, const AnnouncedMatch &match) {
    if (match.event < 0)
        return;
    std::int32_t score = scoreOf(match.variant, report.result.point);
    if (const auto most = ScoreWindow::MatchMinPunishScore.find(static_cast<MJ_TYPE>(match.variant));
        isQuit(report) && typeOf(match) == SingleGameModeType::SingleMatch && most != ScoreWindow::MatchMinPunishScore.end())
        score = std::min(score, most->second);
    if (typeOf(match) == SingleGameModeType::EventPlay)
        bookSpecialEvent(call, match.event, score);
    else
        bookScore(call, match.event, match.variant, score, typeOf(match) == SingleGameModeType::EventMatch);
    bookGroup(call, match.event);
}

void bookBalances(Call &call, const MatchReport &report, const AnnouncedMatch &match) {
    db_ply_info &profile = call.player.profile;
    profile.UseAmount(CurrencyType::Advice01, report.hints);
    profile.UseAmount(CurrencyType::Advice02, report.otherHints);
    profile.AddAmount(CurrencyType::Coin, call.content.game.SingleMode_CoinReward(match.type, report.result.leading));
    profile.Playing_MJ_Type = profile.Playing_GameMode = profile.Playing_GameModeType = -1;
    call.player.save();
}

void welcome(Call &call) {
    if (!call.database.number("SELECT 1 FROM record WHERE player = ? LIMIT 1", 0, call.id()))
        sendMail(call, call.id(), MailType::FirstMatch);
}

} // namespace

std::optional<MatchReport> MatchReport::read(std::string_view text) {
    auto line = MatchLine::read(text);
    if (!line)
        return std::nullopt;
    MatchReport report;
    report.result.gameMode = static_cast<GameMode>(line->mode);
    report.result.singleGameModeType = static_cast<SingleGameModeType>(line->type);
    report.result.mjType = static_cast<MJ_TYPE>(line->variant);
    report.event = line->event;
    report.result.leading = line->place >= 1 && line->place <= 4 ? line->place : -1;
    report.result.point = line->points;
    report.result.Tsumo = std::max(line->tsumo, 0);
    report.result.Ron = std::max(line->ron, 0);
    report.result.Lose = std::max(line->lose, 0);
    report.hints = std::max(line->hints, 0);
    report.otherHints = std::max(line->otherHints, 0);
    report.result.fanRecord = std::move(line->fans);
    report.result.patternRecord = std::move(line->patterns);
    return report;
}

void announce(Call &call, const AnnouncedMatch &match) {
    call.database.change("INSERT OR REPLACE INTO announced (player, type, variant, event) VALUES (?, ?, ?, ?)", call.id(),
                         match.type, match.variant, match.event);
    call.player.profile.Playing_MJ_Type = match.variant;
    call.player.profile.Playing_GameMode = 0;
    call.player.profile.Playing_GameModeType = match.type;
    call.player.save();
}

std::optional<AnnouncedMatch> announced(Call &call) {
    const Row row = call.database.find("SELECT type, variant, event FROM announced WHERE player = ?", call.id());
    return row ? std::optional(AnnouncedMatch{row.integer(0), row.integer(1), row.integer(2)}) : std::nullopt;
}

Answer bookReport(Call &call) {
    const auto match = announced(call);
    auto report = MatchReport::read(call.request.payload);
    if (!match || !report || !belongsTo(*report, *match))
        return "";
    welcome(call);
    bookStatistics(call, *report, *match);
    bookEventScore(call, *report, *match);
    bookBalances(call, *report, *match);
    call.database.change("DELETE FROM announced WHERE player = ?", call.id());
    call.database.change("UPDATE shown SET played = 1 WHERE player = ? AND list = ?", call.id(),
                         APIRequestFunc::GetNameTourment_EventInformation);
    return "";
}
