// RankingNotice: slides in for a while when a hand of the player's has entered a ranking. The menu has one, and the windows
// at the end of a match.
#pragma once

#include "engine/scene/component.h"

class RankingNotice : public Component {
public:
    bool showIfEntered(); // as the server has just said

private:
    Task slide();
};
