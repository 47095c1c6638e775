// UI_Single_Mode: a free game, an advance game or the season match of the chosen variant. The variant window opens it and
// says whether that variant's season is running.
#pragma once

#include "engine/widgets/label.h"
#include "foundation/ui/ui_drag_panel.h"

class UI_Single_Mode : public UI_DragPanel {
public:
    Ref<Button> J_Mode_Button, S_Mode_Button, Tour_Button;
    Ref<Label> havetournament;
    Ref<SceneObject> HaveTournament_Sprite;
    bool haveevent = false;

    void Init() override;
    Task Show() override;
    void HaveEvent(bool running);
    void Setup();

    void J_Mode_Button_OnClick();
    void S_Mode_Button_OnClick();
    void Tour_Button_OnClick();
};

// UI_GameMode: an older choice of the three modes at once. Nothing leads to it.
class UI_GameMode : public UI_DragPanel {
public:
    Ref<Button> Button_Lv1, Button_LV10, Button_Match;

    void Init() override;
    void Button_Lv1_onClick();
    void Button_Lv10_onClick();
    void Button_Match_onClick();
};
