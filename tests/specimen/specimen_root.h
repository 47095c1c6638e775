// SpecimenRoot: the root of a scene. The windows stand in it, the first one is its home.
//
// A button named "To_UI_Options" leads to the window UI_Options, every "BackButton" leads home.
#pragma once

#include "foundation/ui/window_root.h"

class SpecimenRoot : public WindowRoot {
public:
    void onCreate() override { WindowRoots::set(WindowRoots::MainMenu, this); }
    void onStart() override;

protected:
    bool stepBack(UI_Control *control) override;

private:
    void goHome() { SwitchWindow(*windows_.front()); }

    std::vector<Ref<UI_Control>> windows_;
};

// The first scene: the logo for a moment, then the door.
class SpecimenLogo : public Component {
public:
    void onStart() override { start(show()); }

private:
    Task show();
};
