// UI_Options: a window with the player's settings. A change takes effect at once and is saved.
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
    void applyLanguage();
    void applySound();
    void applyMute();
    void applyTrack();
    void applyVolume();
    void save();

    bool isUpdatingWidgets_ = false; // while showSettings() sets the widgets, their callbacks must not save anything
};
