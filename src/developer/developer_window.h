// DeveloperWindow: the base class of developer tools that have a window. A button of the developers' panel opens it over the table, where
// the match pauses meanwhile.
#pragma once

#include "foundation/ui/ui_control.h"

#include <string>

class DeveloperWindow : public UI_Control {
public:
    std::string OpenedBy; // the name of the button

    void OpenOverTable();

    void onCreate() override;
};
