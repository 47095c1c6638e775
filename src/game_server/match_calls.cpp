// Announcing matches and booking them; the events that matches are played in.
#include "game_server/booking.h"
#include "game_server/events.h"
#include "game_server/records.h"
#include "game_server/seasons.h"
#include "game_server/shown.h"

#include <algorithm>

namespace {

struct Entry {
    std::int32_t coins = 0, level = 0;
};

// None where there is nothing to enter: tournaments have a call of their own.
std::optional<Entry> entryOf(const Config_Game &game, SingleGameModeType type) {
    switch (type) {
    case SingleGameModeType::Free:
    case SingleGameModeType::EventPlay: return Entry{};
    case SingleGameModeType::Advance: return Entry{game.AdvanceMode_CoinNeed, game.AdvanceMode_MinLevel};
    case SingleGameModeType::SingleMatch: return Entry{game.MatchMode_CoinNeed, game.MatchMode_MinLevel};
    default: return std::nullopt;
    }
}

Answer play(Call &call) {
    AnnouncedMatch match{call.kind(0, SingleGameModeType::Free), call.kind(1, MJ_TYPE::Korvane), -1};
    const auto entry = entryOf(call.content.game, match.type);
    if (!entry || !std::ranges::count(kVariants, match.variant))
        return APIError::NoMatchIsOpening;
    if (isAnnounced(call, match))
        return "";
    if (entry->level > 0 && playRecord(call, GameMode::Single, match.variant).Level < entry->level)
        return APIError::LevelNotEnough;
    if (match.type == SingleGameModeType::SingleMatch && (match.event = openSeason(call, match.variant)) < 0)
        return APIError::NoMatchIsOpening;
    if (match.type == SingleGameModeType::EventPlay && (match.event = joinSpecialEvent(call)) < 0)
        return APIError::NoMatchIsOpening;
    if (call.player.profile.Coin < entry->coins)
        return APIError::NotEnoughCoin;
    call.player.profile.UseAmount(CurrencyType::Coin, entry->coins);
    announce(call, match);
    return "";
}

Answer seasonList(Call &call) {
    noteShown(call);
    std::string rows;
    for (const auto &[type, when] : call.content.seasons)
        for (const std::int32_t later : {0, 1})
            addRow(rows, seasonRow(call, type, later));
    return rows;
}

// A video after a match brings as much as one free coin.
Answer bonus(Call &call) {
    const auto match = announced(call);
    if (!match || !call.database.change("UPDATE announced SET bonus = 1 WHERE id = ? AND bonus = 0", match->id))
        return APIError::DailyFreeCoinQuotaReachMax;
    call.player.profile.AddAmount(CurrencyType::Coin, call.content.game.FreeCoin_EachClaimAmount);
    call.player.save();
    return "";
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::PlayGame_Single, Who::Books, play},
    {APIRequestFunc::PlayFinish_Single, Who::Books, bookReport},
    {APIRequestFunc::PlaySingle_Look_Reward_Video_Free_Coin, Who::Books, bonus},
    {APIRequestFunc::GetEventInfo, Who::Reads, seasonList},
};

} // namespace

const AnswerRows kMatchCalls = kRows;
