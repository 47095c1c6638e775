// The tutorial: a hand with a fixed wall in eight steps. Each shows a box and allows only the move that it teaches.
#include "table/playing.h"

#include "engine/platform/localisation.h"
#include "foundation/core/alt_debug.h"
#include "foundation/ui/message_boxes.h"
#include "table/table_hud.h"

using AltDebug::Debug;

void Playing::startTutorial() {
    tutorial = true;
    tutorialStep = 0;
    Debug::Log("tutorial", tutorial);
    hud->showSkipTutorial(true);
    server.preset = false;
    server.fixDiscard = true;
    battle().Data = nullptr;
    initGame(MJ_TYPE::Korvane, 0, false);
}

void Playing::tutorialSetStep(int step) {
    tutorialStep = step;
    UI_TutorialBox *box = UI_TutorialBox::Share;
    if (!box)
        return;
    const auto text = [step](const char *key) { return Localisation::current().text(key + std::to_string(step)); };
    box->TipSprite->setEnabled(step == 5 || step == 6);
    if (step == 5 || step == 6)
        box->TipSprite->setSpriteName(step == 5 ? "tipsB" : "tipsA");
    box->Show(text("TutorialTitle0"), text("TutorialContent0"), UIMessageBoxButtons::OK,
              step == 8 ? Callback(this, &Playing::leaveTutorial) : Callback(), {});
}

bool Playing::tutorialBoxIsOpen() const {
    const UI_TutorialBox *box = UI_TutorialBox::Share;
    return box && box->IsOpen() && box->enabled();
}

void Playing::tutorialBoxClose() {
    if (tutorialBoxIsOpen())
        UI_TutorialBox::Share->Close();
}

bool Playing::tutorialRefuses(int index) {
    bool accepted = true;
    switch (tutorialStep) {
    case 1: accepted = index == 13; break;
    case 3: accepted = index == 8 || index == 9; break;
    case 4: accepted = index == 10; break;
    case 5: accepted = index == 8 && patternPaid; break;
    case 6: accepted = index == 9 && AISuggestion; break;
    case 7: accepted = false; break;
    default: return false;
    }
    if (accepted)
        tutorialBoxClose();
    return !accepted;
}

void Playing::skipTutorial() {
    unlockInput();
    tutorialStep = -1;
    tutorialBoxClose();
    leaveTutorial();
}

void Playing::leaveTutorial() {
    tutorial = false;
    tutorialStep = 0;
    server.fixDiscard = false;
    hud->showSkipTutorial(false);
    leaveForMainMenu();
}
