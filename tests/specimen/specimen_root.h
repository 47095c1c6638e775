// SpecimenRoot: the root of a scene. The windows stand in it, the first one is its home; it keeps one of them current,
// asks it before it opens another, and hands keys to whatever is in front: an open list, a box, the current window.
//
// A button named "To_UI_Options" leads to the window UI_Options, every "BackButton" leads home.
#pragma once

#include "engine/platform/input.h"
#include "foundation/ui/window_roots.h"

class DialogBox;
class PopupList;

class SpecimenRoot : public WindowRoot {
public:
    void onCreate() override;
    void onStart() override;
    void onFrame() override;

    void SwitchWindow(UI_Control &window) override;
    UI_Control *CurrentWindow() const { return current_; }

private:
    Task SwitchWindow_(Ref<UI_Control> window);
    void goHome();
    void goBack(); // the back key
    void InputHandle(KeyCode key);
    static void choose(PopupList &list, KeyCode key);

    std::vector<Ref<UI_Control>> windows_;
    Ref<UI_Control> current_;
    bool switching_ = false, typing_ = false;
};

// The first scene: the logo for a moment, then the door.
class SpecimenLogo : public Component {
public:
    void onStart() override { start(show()); }

private:
    Task show();
};
