#include "frontend/ui_single_mode.h"

#include "data/data_root.h"
#include "frontend/ui_main_menu.h"
#include "frontend/variant_choice.h"

SCENE_FIELDS(UI_Single_Mode, J_Mode_Button, S_Mode_Button, Tour_Button, havetournament, HaveTournament_Sprite)
SCENE_FIELDS(UI_GameMode, Button_Lv1, Button_LV10, Button_Match)

namespace {

void startMatch(SingleGameModeType mode) {
    DataRoot::Share->SingleGameModeType = mode;
    UI_MainMenu::Share->SendRequestToServer_PlaySingle();
}

void openVariantWindow() {
    UI_Control::open("UI_MJ_TYPE");
}

} // namespace

void UI_Single_Mode::Init() {
    J_Mode_Button->clicked = Callback(this, &UI_Single_Mode::J_Mode_Button_OnClick);
    S_Mode_Button->clicked = Callback(this, &UI_Single_Mode::S_Mode_Button_OnClick);
    Tour_Button->clicked = Callback(this, &UI_Single_Mode::Tour_Button_OnClick);
    BackButton->clicked = Callback(&openVariantWindow);
    Setup();
    UI_DragPanel::Init();
}

Task UI_Single_Mode::Show() {
    ButtonList = {J_Mode_Button, S_Mode_Button, Tour_Button};
    SetUpButtonLink(FocusRows({ToList(ButtonList)}));
    AfterAwake();
    Setup();
    const DataRoot &selection = *DataRoot::Share;
    ConnectionManager::Share->fetchBalances({ConnectionCalls::ConnectServer_GetRecord_(selection.GameMode, selection.MJType)}); // with the level
    co_await UI_DragPanel::Show();
}

void UI_Single_Mode::HaveEvent(bool isRunning) {
    haveevent = isRunning;
    Setup();
}

void UI_Single_Mode::Setup() {
    havetournament->setKey(haveevent ? "System_Tournament_Processing" : "System_Tournament_Preparing");
    HaveTournament_Sprite->setActive(haveevent);
    showAsAvailable(*Tour_Button, haveevent);
}

void UI_Single_Mode::J_Mode_Button_OnClick() { startMatch(SingleGameModeType::Free); }
void UI_Single_Mode::S_Mode_Button_OnClick() { startMatch(SingleGameModeType::Advance); }

void UI_Single_Mode::Tour_Button_OnClick() {
    if (haveevent)
        open("UI_Tour_information");
}

void UI_GameMode::Init() {
    Button_Lv1->clicked = Callback(this, &UI_GameMode::Button_Lv1_onClick);
    Button_LV10->clicked = Callback(this, &UI_GameMode::Button_Lv10_onClick);
    Button_Match->clicked = Callback(this, &UI_GameMode::Button_Match_onClick);
    BackButton->clicked = Callback(&openVariantWindow);
    ButtonList = {Button_Lv1, Button_LV10, Button_Match};
    SetUpButtonLink(FocusRows({ToList(BackButton), ToList(ButtonList)}));
    AfterAwake(); // prepares the carousel that contains the three buttons
    UI_DragPanel::Init();
}

void UI_GameMode::Button_Lv1_onClick() { startMatch(SingleGameModeType::Free); }
void UI_GameMode::Button_Lv10_onClick() { startMatch(SingleGameModeType::Advance); }
void UI_GameMode::Button_Match_onClick() { startMatch(SingleGameModeType::SingleMatch); }
