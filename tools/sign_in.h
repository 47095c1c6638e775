// Signs the player in without going through the login windows.
#pragma once

#include "connection/connection_manager.h"
#include "data/player_data.h"
#include "foundation/ui/loading_box.h"
#include "frontend/ui_login_scene.h"
#include "frontend/ui_main_menu.h"
#include "settings/ui_game_annoucement.h"
#include "tests/support/scene_driver.h"

// Call it in the login scene. Creates an account if there is none, signs in and waits for the menu. Returns false if it does not appear.
inline bool signIn(SceneDriver &driver) {
    UI_GameAnnoucement::SaveSkipSettings(true); // otherwise the announcements would cover the menu
    const auto logIn = [](bool success) {
        if (success)
            UI_LoginScene::Share->Login_Part1_GetConfig(); // the other parts of the login follow by themselves
    };
    if (PlayerData::Share->haveuserid())
        logIn(true);
    else
        ConnectionManager::Share->SetConnectionMethod_WithoutErrorBox({ConnectionCalls::CreatePlayer_("Guest")}, ServerCallback(logIn)); // sends the request
    return driver.waitFor([] { return UI_MainMenu::Share && UI_MainMenu::Share->CurrentWindow() && !UI_LoadingBox::Share->IsOpen(); }, 30);
}
