// UI_Tour_information: the season of the variant about to be played: what it is about, when it runs, its ranking, one's own
// scores, and the way into a season match.
#pragma once

#include "engine/widgets/label.h"
#include "foundation/ui/ui_control.h"

class UI_Tour_information : public UI_Control {
public:
    Ref<Button> tourinformation_button, rank_button, playerscore_button, jointour_button, back_button;
    Ref<Label> event_text_info;

    void Init() override;
    Task Show() override;
    void Setup(); // also after a change of language
    bool GoBack() override;

    void Tourinformation_Button_OnClick();
    void Rank_Button_OnClick();
    void PlayerScore_Button_OnClick();
    void JoinTour_Button_OnClick();
    void Back_Button_OnClick();
};
