// UI_GameMenu: the menu bar of the main scene. UI_MainMenu links its buttons with the windows that they open. Buttons without a
// window are hidden.
#pragma once

#include "foundation/ui/ui_control.h"

class UI_GameMenu : public UI_Control {
public:
    Ref<Button> MenuButton_Logout_MenuPage, MenuButton_PlayerDetail, MenuButton_MailBox, MenuButton_Shop, MenuButton_Setting, MenuButton_Instruction,
        MenuButton_GetFree, MenuButton_Mission, MenuButton_Ranking, MenuButton_News;
    Ref<SceneObject> MailMark, MissionMark; // mark the buttons when there is new mail or a reward to collect

    void Init() override;
    Task Show() override;
};
