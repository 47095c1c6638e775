#include "tools/call/matches.h"

#include "foundation/core/string_extension.h"
#include "table/record/battle_data.h"

#include <iostream>

void Matches::enterEvent() {
    if (std::exchange(isEntered_, true))
        return;
    if (wish_.mode == SingleGameModeType::EventPlay)
        wish_.event = StringExtension::ToInt32(StringExtension::split(guest_.joinPayload(APIRequestFunc::GetSpecialEventDetail), ";")[0], -1);
    else
        guest_.joinPayload(APIRequestFunc::GetNameTourment_EventInformation);
    if (!wish_.code.empty())
        guest_.joinPayload(wish_.mode == SingleGameModeType::EventPlay ? APIRequestFunc::CheckSpecialEventPlayerInvateCode
                                                                      : APIRequestFunc::CheckNameTourment_EnterCode,
                         joinPayload(wish_.event, wish_.code));
}

APIError Matches::announce(SingleGameModeType mode) {
    const int type = static_cast<int>(mode), variant = static_cast<int>(wish_.variant);
    if (mode == SingleGameModeType::EventMatch || mode == SingleGameModeType::EventPlay)
        enterEvent();
    return mode == SingleGameModeType::EventMatch
               ? guest_.ask(APIRequestFunc::NameTourment_PlaySingle, joinPayload(type, variant, wish_.event)).error
               : guest_.ask(APIRequestFunc::PlayGame_Single, joinPayload(type, variant)).error;
}

void Matches::play() {
    constexpr int kMostFree = 500;
    for (int free = 0;; ++free) {
        const APIError refusal = announce(wish_.mode);
        if (refusal == APIError::NoError)
            return playAnnounced(wish_.mode);
        const bool mayComeLater = refusal == APIError::LevelNotEnough || refusal == APIError::NotEnoughCoin;
        if (!mayComeLater || free == kMostFree || announce(SingleGameModeType::Free) != APIError::NoError)
            throw CallError("the match is refused: " + std::to_string(static_cast<int>(refusal)));
        playAnnounced(SingleGameModeType::Free);
    }
}

void Matches::playAnnounced(SingleGameModeType mode) {
    SimulationOptions options;
    options.variant = wish_.variant;
    options.mode = mode;
    options.playerId = guest_.id();
    options.name = guest_.name();
    options.seed = wish_.seed;
    wish_.seed += 100; // the walls of a match count up from its seed
    const SimulatedMatch played = simulateMatch(options);
    played.record->event_id = mode == SingleGameModeType::Free ? -1 : wish_.event;
    guest_.joinPayload(APIRequestFunc::PlayFinish_Single, played.record->ToNetString_BattleFinish());
    if (played.best && wish_.variant != MJ_TYPE::JAPAN)
        offerHand(*played.best);
    std::cout << guest_.name() << " (" << guest_.id() << "): " << enumName(mode) << ", place " << played.record->GetLeading() << ", "
              << played.record->GetPoint() << " points, " << played.rounds << " hands, the biggest " << (played.best ? played.best->fan : 0)
              << " fan" << std::endl;
}

void Matches::offerHand(const SimulatedMatch::Hand &hand) {
    const int variant = static_cast<int>(wish_.variant);
    const int needed = StringExtension::ToInt32(guest_.joinPayload(APIRequestFunc::Get_Fan_Daily_Rank_Ten_Fan, joinPayload(variant)), 0);
    if (hand.fan > needed)
        guest_.joinPayload(APIRequestFunc::Insert_Fan_Temp_Rank_Record,
                         joinPayload(variant, StringExtension::UTF8Encode(guest_.name()), hand.fan, hand.pattern, BattleData::encode(*hand.record)));
}
