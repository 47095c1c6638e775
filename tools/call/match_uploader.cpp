#include "tools/call/match_uploader.h"

#include "foundation/core/string_extension.h"
#include "table/record/battle_data.h"

#include <iostream>

// Prepares the first match of a tournament or special event: fetches what the game would fetch, and enters the invitation code.
void MatchUploader::enterEvent() {
    if (hasEnteredEvent_)
        return;
    hasEnteredEvent_ = true;
    const bool isSpecialEvent = options_.mode == SingleGameModeType::EventPlay;
    if (isSpecialEvent) { // only one is open at a time, so the server says which: "ID;..."
        const std::string openEvent = client_.fetchPayload(APIRequestFunc::GetSpecialEventDetail);
        options_.event = StringExtension::ToInt32(StringExtension::split(openEvent, ";")[0], -1);
    } else { // a tournament that ends soon stays open for players who have fetched this list
        client_.fetchPayload(APIRequestFunc::GetNameTourment_EventInformation);
    }
    if (!options_.code.empty())
        client_.fetchPayload(isSpecialEvent ? APIRequestFunc::CheckSpecialEventPlayerInvateCode : APIRequestFunc::CheckNameTourment_EnterCode,
                             joinPayload(options_.event, options_.code));
}

// Announces a match to the server, which takes the fee and rejects the result of any other match.
APIError MatchUploader::announceMatch(SingleGameModeType mode) {
    const int modeNumber = static_cast<int>(mode), variant = static_cast<int>(options_.variant);
    if (mode == SingleGameModeType::EventMatch || mode == SingleGameModeType::EventPlay)
        enterEvent();
    return mode == SingleGameModeType::EventMatch
               ? client_.call(APIRequestFunc::NameTourment_PlaySingle, joinPayload(modeNumber, variant, options_.event)).error
               : client_.call(APIRequestFunc::PlayGame_Single, joinPayload(modeNumber, variant)).error;
}

// Plays a match in the wanted mode. If the server says that the player's level or coins do not suffice, free matches are played first,
// which bring both.
void MatchUploader::playMatch() {
    constexpr int kMaxFreeMatches = 500;
    for (int freeMatches = 0;; ++freeMatches) {
        const APIError error = announceMatch(options_.mode);
        if (error == APIError::NoError)
            return playAnnouncedMatch(options_.mode);
        const bool canBeEarned = error == APIError::LevelNotEnough || error == APIError::NotEnoughCoin;
        if (!canBeEarned || freeMatches == kMaxFreeMatches || announceMatch(SingleGameModeType::Free) != APIError::NoError)
            throw CallError("the server does not allow the match: error " + std::to_string(static_cast<int>(error)));
        playAnnouncedMatch(SingleGameModeType::Free);
    }
}

// Simulates the match that was just announced to the server, uploads its result, and submits the player's biggest hand for the rankings.
void MatchUploader::playAnnouncedMatch(SingleGameModeType mode) {
    SimulationOptions simulation;
    simulation.variant = options_.variant;
    simulation.mode = mode;
    simulation.playerId = client_.id();
    simulation.name = client_.name();
    simulation.seed = options_.seed;
    options_.seed += 100; // enough for its rounds: the wall of each one uses the next seed
    const SimulatedMatch match = simulateMatch(simulation);
    match.record->event_id = mode == SingleGameModeType::Free ? -1 : options_.event;
    client_.fetchPayload(APIRequestFunc::PlayFinish_Single, match.record->ToNetString_BattleFinish());
    if (match.best && options_.variant != MJ_TYPE::JAPAN) // which has no rankings
        submitHand(*match.best);
    std::cout << client_.name() << " (" << client_.id() << "): " << enumName(mode) << ", place " << match.record->GetLeading() << ", "
              << match.record->GetPoint() << " points, " << match.rounds << " rounds, biggest hand " << (match.best ? match.best->fan : 0)
              << " fan" << std::endl;
}

// Submits the hand for the rankings if it has more fan than the last hand of a full daily ranking.
void MatchUploader::submitHand(const SimulatedMatch::Hand &hand) {
    const int variant = static_cast<int>(options_.variant);
    const int fanToBeat = StringExtension::ToInt32(client_.fetchPayload(APIRequestFunc::Get_Fan_Daily_Rank_Ten_Fan, joinPayload(variant)), 0);
    if (hand.fan > fanToBeat)
        client_.fetchPayload(APIRequestFunc::Insert_Fan_Temp_Rank_Record,
                             joinPayload(variant, StringExtension::UTF8Encode(client_.name()), hand.fan, hand.pattern, BattleData::encode(*hand.record)));
}
