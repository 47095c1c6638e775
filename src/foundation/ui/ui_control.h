// UI_Control: the base of every window. Its scene's root calls Init once; a window opens with Open, which starts its
// Show task, and is closed by asking BeforeClose, where it may refuse, and then Close. A window whose object has a
// position tween slides in and out; on its way out it takes no press. It also carries the rows through which a TV remote
// moves the focus; a slider, an input or a choice list in them answers the remote by itself.
//
//     void UI_Shop::Init() {
//         News->clicked = Callback([] { open("UI_NewsPanel"); });
//         SetUpButtonLink(FocusRows({ToList(BackButton), ToList(News)}));
//         UI_Control::Init();
//     }
//
// A BackButton in its layout leads back by itself; Init may link it to another place.
//
// Where something is typed, linkFields leads Return from field to field and to the button that sends it; refuse says what
// is wrong with it, and then the field has the cursor again: what is typed now replaces what was refused.
//
// A window may have windows within it, such as the lists behind its tabs: OpenInner shows one in the place of the one
// before, and the remote gets from the last row into it and from its first one back.
#pragma once

#include "engine/scene/tween.h"
#include "engine/widgets/button.h"
#include "foundation/ui/focus_rows.h"

#include <memory>
#include <string_view>
#include <vector>

class TextInput;

// Made by whoever closes a window; the window clears it to stay open.
struct UICloseEventState {
    bool Success = true;
};
using CloseState = std::shared_ptr<UICloseEventState>;

class UI_Control : public Component {
public:
    Ref<Button> ButtonLinked; // a click on it switches the current scene to this window
    Ref<Button> BackButton;   // the layout may have none
    bool IsReady = true;      // false: a feature that is not available yet

    virtual void Init();
    virtual Task Show();
    virtual Task BeforeClose(CloseState state);
    virtual Task Hide();

    // The scene's windows by name, from any room; an unknown name is logged as an error.
    static void open(std::string_view window);       // in place of the current one
    static void openBeside(std::string_view window); // over it
    // The way back: a window that lies beside the current one closes, any other leads to the scene's first window.
    void leave();

    void Open();
    void Close();
    // Asks BeforeClose and closes. Opened again before that is done, it stays open: the answer is no.
    Task TryClose(CloseState state);
    bool IsOpen() const { return object().active() && !closing_; }
    void OpenWindow(UI_Control &control);  // beside this one, unless it is open
    void CloseWindow(UI_Control &control); // if it agrees
    Task WaitForTweenComplete();
    void OpenInner(UI_Control &control);
    UI_Control *Inner() const { return inner_; }
    // What the back key does here: the same as the window's own BackButton or
    // Cancel. False: there is none.
    virtual bool GoBack();

    // --- The remote.
    virtual bool HasNextLayer() const;
    virtual bool HasPreLayer() const;
    virtual void InputHandle(KeyCode key, SceneObject *cursor = nullptr);
    virtual void InitMouse(SceneObject *cursor);
    virtual void RePositionMouse(SceneObject *cursor);
    virtual void MoveMouse(SceneObject *cursor, SceneObject *target);
    void InitButtonLink() { ButtonLink.toStart(); }

    // Puts the cursor into the field where typing may begin without a press on it.
    void typeAtOnce(Ref<TextInput> field);

    const FocusRows &focus() const { return ButtonLink; }

protected:
    // What has the focus keeps it in the new rows.
    virtual void SetUpButtonLink(FocusRows rows);
    // Before a key, and before the pointer is put there: what has the focus must be in sight.
    virtual void settleFocus() { ButtonLink.settle(); }
    // After a change here: the focus may be in another window, or in one around this one.
    void showFocus();
    // One focus row out of components that may be missing.
    template <class... Items>
    static FocusRows::Row ToList(const Items &...items) {
        FocusRows::Row row;
        (append(row, items), ...);
        return row;
    }

    void linkFields(const Ref<Button> &sends);
    void refuse(const Ref<TextInput> &field, const std::string &title, const std::string &text);
    void refuse(const Ref<TextInput> &field, const std::string &text) { refuse(field, "", text); }

    // Whether the inner window has taken the key, or the key has led into it or out of it.
    bool innerTakes(KeyCode key, SceneObject *cursor);

    Ref<TweenPosition> Tweener_;
    bool PlayingTween_ = false;
    FocusRows ButtonLink;

private:
    static void append(FocusRows::Row &row, SceneObject *object) {
        if (object)
            row.push_back(object);
    }
    static void append(FocusRows::Row &row, const Ref<SceneObject> &object) { append(row, object.get()); }
    template <class T>
        requires std::derived_from<T, Component>
    static void append(FocusRows::Row &row, const Ref<T> &component) {
        append(row, component ? &component->object() : nullptr);
    }
    template <class T>
    static void append(FocusRows::Row &row, const std::vector<T> &items) {
        for (const T &item : items)
            append(row, item);
    }

    void TweenFinished() { PlayingTween_ = false; }
    void setClosing(bool closing);
    void play(bool forward);
    void ButtonLinked_onClick();
    bool innerIsOpen() const { return inner_ && inner_->object().active(); }
    static bool controlTakes(SceneObject &focused, KeyCode key);
    static void confirm(SceneObject &focused);
    void typeIn(Ref<TextInput> field);

    Ref<UI_Control> inner_;
    bool inInner_ = false; // it has the focus
    bool closing_ = false;
};
