// RankingHub: the part of the rankings window that this module uses. The window itself belongs to a higher module.
#pragma once

#include "foundation/ui/ui_control.h"

class RankingHub : public UI_Control {
public:
    // Selects the tab that the window shows when it opens next. 0 to 5 are the best hands of the day, the week and the month.
    virtual void Set_income_click(int value) = 0;
};
