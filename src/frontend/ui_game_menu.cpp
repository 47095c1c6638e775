#include "frontend/ui_game_menu.h"

#include "services/open_web_url.h"

SCENE_FIELDS(UI_GameMenu, MenuButton_Logout_MenuPage, MenuButton_PlayerDetail, MenuButton_MailBox, MenuButton_Shop, MenuButton_Setting)
SCENE_FIELDS(UI_GameMenu, MenuButton_Instruction, MenuButton_GetFree, MenuButton_Mission, MenuButton_Ranking, MenuButton_News)
SCENE_OPTIONAL(UI_GameMenu, MailMark, MissionMark)

// Hides the buttons without a function. This has to wait until the windows and the free coins have set their callbacks.
Task UI_GameMenu::Show() {
    for (const Ref<Button> &button : {MenuButton_Logout_MenuPage, MenuButton_PlayerDetail, MenuButton_MailBox, MenuButton_Shop, MenuButton_Setting,
                                      MenuButton_Instruction, MenuButton_GetFree, MenuButton_Mission, MenuButton_Ranking, MenuButton_News})
        button->object().setActive(!button->clicked.empty() || button->component<Open_Web_URL>());
    co_await UI_Control::Show();
}

void UI_GameMenu::Init() {
    // from left to right
    SetUpButtonLink(FocusRows({ToList(MenuButton_MailBox, MenuButton_Mission, MenuButton_Shop, MenuButton_GetFree, MenuButton_Ranking, MenuButton_News,
                                      MenuButton_Instruction, MenuButton_PlayerDetail, MenuButton_Setting, MenuButton_Logout_MenuPage)}));
    UI_Control::Init();
}
