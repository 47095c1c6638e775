// UI_GameMenu: the menu's bar along the table's edge. Each button opens the window that names it as its link; one whose
// window is not there is hidden.
#pragma once

#include "foundation/ui/ui_control.h"

class UI_GameMenu : public UI_Control {
public:
    Ref<Button> MenuButton_Logout_MenuPage, MenuButton_PlayerDetail, MenuButton_MailBox, MenuButton_Shop, MenuButton_Setting, MenuButton_Instruction,
        MenuButton_GetFree, MenuButton_Mission, MenuButton_Ranking, MenuButton_News;
    Ref<SceneObject> MailMark, MissionMark; // something waits there

    void Init() override;
    Task Show() override;
};
