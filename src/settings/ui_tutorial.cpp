#include "settings/ui_tutorial.h"

#include "engine/platform/localisation.h"
#include "foundation/ui/ui_config.h"
#include "frontend/ui_main_menu.h"

SCENE_FIELDS(UI_Tutorial, NextButton, PreviousButton, showsprite, dots)
SCENE_OPTIONAL(UI_Tutorial, TableButton)

void UI_Tutorial::Init() {
    NextButton->clicked = Callback(this, &UI_Tutorial::turnPages, 1);
    PreviousButton->clicked = Callback(this, &UI_Tutorial::turnPages, -1);
    if (TableButton)
        TableButton->clicked = Callback(&UI_MainMenu::LoadScene_PlayingScene_Tutorial);
    SetUpButtonLink(FocusRows({ToList(BackButton, TableButton), ToList(PreviousButton, NextButton)}));
    UI_Control::Init();
}

Task UI_Tutorial::Show() {
    tutoialnumber = 0;
    changesprite();
    co_await UI_Control::Show();
}

void UI_Tutorial::changesprite() {
    constexpr int kDiscardPicture = 3; // explains how to discard a tile, which is different with keys
    const std::string ending = tutoialnumber == kDiscardPicture && UI_Config::keysAreInControl() ? "_keys" : "";
    showsprite->setPath("Tutorial/" + Localisation::current().language() + std::to_string(tutoialnumber) + ending);
    dots->setPage(tutoialnumber);
    PreviousButton->setInteractable(tutoialnumber > 0);
    NextButton->setInteractable(tutoialnumber + 1 < kPictures);
}

void UI_Tutorial::turnPages(int count) {
    if (tutoialnumber + count < 0 || tutoialnumber + count >= kPictures)
        return;
    tutoialnumber += count;
    changesprite();
}
