// UI_Single_Mode: lets the player choose a free match, an advanced match or a season match. The window for choosing the variant
// opens it and calls HaveEvent, which enables the season match.
#pragma once

#include "engine/widgets/label.h"
#include "foundation/ui/ui_drag_panel.h"

class UI_Single_Mode : public UI_DragPanel {
public:
    Ref<Button> J_Mode_Button, S_Mode_Button, Tour_Button;
    Ref<Label> havetournament;
    Ref<SceneObject> HaveTournament_Sprite;
    bool haveevent = false; // whether the season of the chosen variant is running

    void Init() override;
    Task Show() override;
    void HaveEvent(bool isRunning);
    void Setup();

    void J_Mode_Button_OnClick();
    void S_Mode_Button_OnClick();
    void Tour_Button_OnClick();
};

// UI_GameMode: an older window for choosing the mode. No button opens it.
class UI_GameMode : public UI_DragPanel {
public:
    Ref<Button> Button_Lv1, Button_LV10, Button_Match;

    void Init() override;
    void Button_Lv1_onClick();
    void Button_Lv10_onClick();
    void Button_Match_onClick();
};
