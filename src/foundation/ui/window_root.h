// WindowRoot: the one object of a scene that owns its windows and keeps one of them current. It asks the current window
// before it opens another, opens windows beside it, and gives the remote's keys and the back key to whatever is in
// front: an open list, a box, a window beside the current one, the current one, the menu's bar below it.
//
//     void UI_MainMenu::onCreate() {
//         WindowRoots::set(WindowRoots::MainMenu, this);
//         setUp();
//     }
//     void UI_MainMenu::onStart() { goHome(); }
//
// A window is a layout in the root's tree and a class: nothing else needs to know of it. UI_Control::open leads to it by
// its name.
//
// Pressing a key shows the focus (UI_Config::IsTV) and no more: whether the game runs on a television is another matter.
#pragma once

#include "engine/platform/input.h"
#include "foundation/ui/quick_hand.h"
#include "foundation/ui/ui_control.h"
#include "foundation/ui/window_roots.h"

#include <vector>

class WindowRoot : public Component {
public:
    const std::vector<Ref<UI_Control>> &windows() const { return windows_; }
    UI_Control *CurrentWindow() const { return CurrentWindow_; }
    bool hasFront() const { return CurrentWindow_ && CurrentWindow_->object().active(); }
    void closeFront(); // the current window and those beside it; then there is none
    // By its name: in place of the current one, or beside it.
    void open(std::string_view window);
    void openBeside(std::string_view window);
    // As the class that it is, for whoever has something to tell it. None, with an error in the log, where the scene has no
    // window of this name or one of another class.
    template <std::derived_from<UI_Control> Window>
    Window *window(std::string_view name) const {
        UI_Control *found = find(name);
        auto *wanted = dynamic_cast<Window *>(found);
        if (found && !wanted)
            tellOfOtherClass(*found);
        return wanted;
    }
    // Closes the current window, if it agrees, and opens this one.
    virtual void SwitchWindow(UI_Control &control);
    void OpenWindow(UI_Control &control);  // beside the current one, unless it is open
    void CloseWindow(UI_Control &control); // if it agrees
    // The window that the back key acts on: the newest one beside the current one, or that.
    UI_Control *CurrentControl_() const;

    virtual void InputHandle(KeyCode key, SceneObject *cursor);
    void goBack(); // the back key
    void leave(UI_Control &window); // its own way back, while it is open
    // Where the ways back end: over a table at the table itself, without a window.
    virtual void goHome() { closeFront(); }
    void showFocus(); // puts the pointer on what has the remote's focus, wherever it was left

    void onFrame() override;

protected:
    // Init of each window in the root's tree: first those that are its registered fields, in their order, then the others.
    void setUp();

    // --- What differs from scene to scene.
    // Before a switch; false refuses it.
    virtual bool maySwitch(UI_Control &control) { return (void)control, true; }
    // What stands around the current window, once another one has gone.
    virtual void showSurroundings(const UI_Control &window) const { (void)window; }
    // The target is the current window already. False: it is not opened anew.
    virtual bool reopens(UI_Control &control) { return (void)control, true; }
    virtual UI_Control *menuBar() const { return nullptr; }
    // One step back from this window (none before the first switch); false: there is none, and the player is asked
    // whether to quit.
    virtual bool stepBack(UI_Control *control);
    virtual void askToQuit();
    // Before any other, also the back key; true: a key of this frame did something and goes no further.
    virtual bool takesKey() { return false; }

    bool InmenuLayer = false; // the bar has the remote's focus

private:
    // What Enter would answer.
    struct Question {
        const void *list = nullptr, *box = nullptr, *window = nullptr;
        bool waits = false;
        bool operator==(const Question &) const = default;
    };
    Question question() const;

    bool barShows() const;
    void windowsTake(KeyCode key, SceneObject *cursor);

    void present(UI_Control &control);
    Task SwitchWindow_(Ref<UI_Control> control);
    Task CloseWindow_(Ref<UI_Control> control);
    void closeBeside(const UI_Control *but); // all windows beside the current one, this one excepted

    UI_Control *find(std::string_view window) const;
    static void tellOfOtherClass(const UI_Control &found);

    std::vector<Ref<UI_Control>> windows_;
    Ref<UI_Control> CurrentWindow_;
    std::vector<Ref<UI_Control>> beside_; // newest last
    bool switching_ = false, typing_ = false, locked = false;
    QuickHand hand_;
    Question question_;
    Ref<UI_Control> wanted_; // asked for during a switch: the newest one comes instead
};
