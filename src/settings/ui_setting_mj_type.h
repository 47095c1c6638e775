// UI_SettingMJType: the window for the most common options, such as the view, the speed and the sounds. Players can open it in
// the menu and at the table. A change is applied and saved at once.
#pragma once

#include "engine/widgets/label.h"
#include "foundation/ui/ui_control.h"

#include <array>

class UI_SettingMJType : public UI_Control {
public:
    Ref<Button> Button_Setting_FingerSkinSkin;
    std::vector<Ref<Button>> Button_Setting_Angles, Button_Setting_Speeds, Button_Setting_Dumps, Button_Setting_BGMs, Button_Setting_SFXs,
        Button_Setting_Voices, Button_Setting_Vibrates, Button_Setting_ChiStyle;
    Ref<UI_Control> FingerSkin_Panel;

    void Init() override;
    Task Show() override;
    void Refresh();

private:
    enum Option { Angle, Speed, FingerDraw, Vibrate, Music, Sounds, Voice, ChiStyle };
    static constexpr int kOptions = ChiStyle + 1;
    std::array<std::vector<Ref<Button>> *, kOptions> buttonRows(); // by option
    void selectValue(int option, int index);
    static int selectedIndex(Option option); // -1 if no button is selected
    void Button_FingerSkin_OnClick();
};
