// Windows that belong to the table's scene but are implemented in modules above this one.
#pragma once

#include "engine/scene/shared_instance.h"
#include "foundation/ui/ui_control.h"
#include "rules/rule.h"

#include <string>

// The window in which a player reports a problem.
class TableReportWindow : public UI_Control {
public:
    virtual void bug_data(const std::string &record, int ply_lv, MJ_TYPE mjtype) = 0; // sets what is sent with the report
};

// The help with the rules.
class TableHelpWindow : public UI_Control {
public:
    virtual void setupInstruction_Mjtype(MJ_TYPE mjtype) = 0; // shows the rules of this variant
};

// Gives the table access to the scene's report window.
class UI_Manager_For_Playing : public Component {
public:
    static inline CachedInstance<UI_Manager_For_Playing> Share;
    Ref<TableReportWindow> UI_BUGReport_Panel;
    // Returns nullptr if the scene has no such window.
    static TableReportWindow *findReportWindow() { return Share ? Share->UI_BUGReport_Panel.get() : nullptr; }
};
