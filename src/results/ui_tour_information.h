// UI_Tour_information: shows the season of the selected rule variant: its description, start and end. Its buttons open the
// ranking and the player's scores, and start a season match.
#pragma once

#include "engine/widgets/label.h"
#include "foundation/ui/ui_control.h"

class UI_Tour_information : public UI_Control {
public:
    Ref<Button> tourinformation_button, rank_button, playerscore_button, jointour_button, back_button;
    Ref<Label> event_text_info;

    void Init() override;
    Task Show() override;
    void Setup(); // fills in the texts; also called when the language has changed
    bool GoBack() override;

    void Tourinformation_Button_OnClick();
    void Rank_Button_OnClick();
    void PlayerScore_Button_OnClick();
    void JoinTour_Button_OnClick();
    void Back_Button_OnClick();
};
