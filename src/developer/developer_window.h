// DeveloperWindow: a tool that has a window of its own. It opens over the table, which waits meanwhile, from the button of
// the developers' panel that its layout names.
#pragma once

#include "foundation/ui/ui_control.h"

#include <string>

class DeveloperWindow : public UI_Control {
public:
    std::string OpenedBy;

    void OpenOverTable();

    void onCreate() override;
};
