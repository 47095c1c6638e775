// RankingHub: the part of the rankings window that this module uses. The window itself belongs to a higher module.
#pragma once

#include "foundation/ui/ui_control.h"

class RankingHub : public UI_Control {
public:
    // Selects the tab that the window shows when it opens next. Each period has two tabs, for the best and the newest hands: 0 and 1
    // for the day, 2 and 3 for the week, 4 and 5 for the month.
    virtual void Set_income_click(int value) = 0;
};
