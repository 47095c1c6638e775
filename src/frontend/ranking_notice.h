// RankingNotice: slides in for a few seconds when a hand of the player has entered a ranking. The main menu and the windows
// after a match contain one.
#pragma once

#include "engine/scene/component.h"

class RankingNotice : public Component {
public:
    // Shows the notice if the server has reported a new hand in PlayerData::HighestRankPopupstate. Returns whether it has.
    bool showIfRankingEntered();

private:
    Task slide();
};
