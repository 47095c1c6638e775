// UI_Options: the player's settings. Each takes effect at once and is saved.
#pragma once

#include "engine/widgets/popup_list.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/toggle.h"
#include "foundation/ui/ui_control.h"

#include <array>

class UI_Options : public UI_Control {
public:
    std::array<Ref<Toggle>, 4> Languages; // in the order of Language::Languages()
    Ref<Toggle> Music, Sounds, Mute;
    Ref<Slider> Volume;
    Ref<PopupList> Track;

    void Init() override;
    Task Show() override;

private:
    void showSettings();
    void languageChosen();
    void soundChosen();
    void muteChosen();
    void trackChosen();
    void volumeChosen();
    void save();

    bool showing_ = false; // the widgets follow the settings, not the other way round
};
