// RankingHub: the part of the rankings window that this module uses. The window itself belongs to a higher module.
#pragma once

#include "foundation/ui/ui_control.h"

class RankingHub : public UI_Control {
public:
    // Selects the tab that the window shows when it opens next. 0 and 1 stand for the best hands of the day, 2 and 3
    // for those of the week, and 4 and 5 for those of the month.
    virtual void Set_income_click(int value) = 0;
};
