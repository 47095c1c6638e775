#include "frontend/ranking_notice.h"

#include "data/player_data.h"
#include "engine/scene/scene_class.h"
#include "engine/scene/tween.h"

#include <algorithm>
#include <array>

SCENE_CLASS(RankingNotice)

bool RankingNotice::showIfRankingEntered() {
    constexpr std::array kEnteredStates{1, 11, 21, 31, 41, 51}; // one for each variant
    if (std::ranges::find(kEnteredStates, PlayerData::Share->HighestRankPopupstate) == kEnteredStates.end())
        return false;
    object().setActive(true);
    start(slide());
    return true;
}

Task RankingNotice::slide() {
    TweenPosition &tween = *component<TweenPosition>();
    tween.playForward();
    co_await seconds(5);
    tween.playReverse();
    co_await seconds(tween.duration);
    object().setActive(false);
}
