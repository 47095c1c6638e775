#include "frontend/ranking_notice.h"

#include "data/player_data.h"
#include "engine/scene/scene_class.h"
#include "engine/scene/tween.h"

#include <algorithm>
#include <array>

SCENE_CLASS(RankingNotice)

bool RankingNotice::showIfEntered() {
    constexpr std::array kEntered{1, 11, 21, 31, 41, 51}; // one for each variant
    if (std::ranges::find(kEntered, PlayerData::Share->HighestRankPopupstate) == kEntered.end())
        return false;
    object().setActive(true);
    start(slide());
    return true;
}

Task RankingNotice::slide() {
    TweenPosition &way = *component<TweenPosition>();
    way.playForward();
    co_await seconds(5);
    way.playReverse();
    co_await seconds(way.duration);
    object().setActive(false);
}
