// RankingHub: the rankings' window, as the menu sees it.
#pragma once

#include "foundation/ui/ui_control.h"

class RankingHub : public UI_Control {
public:
    // The tab for the next opening: 0 to 5 lead to the best hands of the day, the week and the month.
    virtual void Set_income_click(int value) = 0;
};
