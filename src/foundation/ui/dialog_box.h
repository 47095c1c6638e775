// DialogBox: what the modal boxes share: a title, a text, buttons in an arrangement, a blocker for touches behind it,
// a short opening tween, and the remote's focus on its buttons. There is one instance of each box, no queue and no
// stack: a new show replaces what the box displayed and drops the earlier answers' callbacks.
#pragma once

#include "engine/scene/scene_class.h"
#include "engine/scene/share.h"
#include "engine/scene/tween.h"
#include "engine/widgets/button.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/label.h"
#include "foundation/ui/focus_rows.h"

#include <functional>
#include <optional>
#include <string>

enum class UIMessageBoxButtons { Unknown, None, OK, OKCancel, YesNo, RetryCancel, Third_Option };
enum class DialogResult { None, Yes, No, Retry, Cancel, Close };

using Action = std::function<void()>;

class DialogBox : public Component {
public:
    Ref<Label> Title_text, Info_text;
    Ref<::Tween> Tween; // opens the box
    Ref<BoxCollider> BlockingCollider;
    DialogResult Result = DialogResult::None;

    virtual void Close();
    bool IsOpen() const { return object().active(); }
    bool stands() const { return stands_; } // it could be read: from now on keys answer it
    Task WaitForTweenComplete();
    // Runs when the box closes without a button of it having been pressed, or when another show replaces it: whoever
    // holds something back until the answer lets go here. Set it right after the show.
    void OnClosedWithoutAnswer(Action hook) { closedWithoutAnswer_ = std::move(hook); }

    virtual void InputHandle(KeyCode key, SceneObject *mouse);
    void InitMouse(SceneObject *mouse);
    void MoveMouse(SceneObject *mouse);
    void InitButtonLink() { ButtonLink.toStart(); }

protected:
    // Hides the box; the derived box registers itself first.
    void setUp();
    void open();   // appears and, on a TV, takes the focus once it has settled
    void appear(); // plays the tween
    void vanish();
    virtual const char *className() const = 0;
    virtual void trace(const std::string &line) const; // into the debug log
    virtual void traceFocus(const char *step) const { trace(step); }
    // False: the focus is there on every device, and the pointer is left as it is.
    virtual bool focusesOnlyOnTV() const { return true; }
    void answered() { closedWithoutAnswer_ = nullptr; }
    // Before another show fills the box: whoever waits for the earlier one hears of it now, and may show something here
    // that is replaced in turn.
    void endEarlierShow();

    bool hasPointer() const { return pointerBefore_.has_value(); }

    FocusRows ButtonLink;
    bool PlayingTween_ = false;

private:
    void TweenFinished() { PlayingTween_ = false; }
    Task AfterShow();
    void dropUnanswered();
    bool stands_ = false;
    Running settling_; // until it stands
    std::vector<KeyCode> early_; // arrows pressed before: they move the focus once it is there
    Action closedWithoutAnswer_;
    std::optional<Vec3> pointerBefore_; // while the box has the pointer
};

// A box with a Yes and a No button.
class ButtonBox : public DialogBox {
public:
    Ref<SceneObject> Yes_btn, No_btn;
    Ref<Label> Yes_label, No_label;

    void Show(const std::string &titleText, const std::string &infoText, UIMessageBoxButtons buttons, Action onYes, Action onNo);
    void ShowWithLabel(const std::string &titleText, const std::string &infoText, UIMessageBoxButtons buttons, const std::string &YesLabel,
                       const std::string &NoLabel, Action onYes, Action onNo);
    void SetButtonLabel(const std::string &yes, const std::string &no);

    // In the player's language.
    virtual std::string OK() const; // alone below a text that asks nothing
    virtual std::string YES() const;
    virtual std::string NO() const;
    std::string RETRY() const;
    std::string CANCEL() const;
    void onFrame() override;

protected:
    struct Places {
        Vec3 RIGHT_POS{160, -110, -100}, LEFT_POS{-160, -110, -100}, MIDDLE_POS{0, -110, -100};
    };
    virtual Places places() const { return {}; }
    virtual bool closesBeforeCallback() const { return true; }
    virtual bool mayPressYes() const { return true; }
    // Puts the buttons of a set in their places; false for a set that this box does not know.
    bool arrange(UIMessageBoxButtons buttons);
    void fill(const std::string &title, const std::string &info, UIMessageBoxButtons buttons, Action onYes, Action onNo);
    void setUp();
    virtual void linkButtons(); // the focus rows of the buttons shown
    void linkShown(std::initializer_list<Ref<SceneObject>> buttons); // one row, without those that are hidden
    virtual void beforeShow() {}
    std::string firstCaption(UIMessageBoxButtons buttons) const;
    // There is a pointer to see, and it is not on the box yet: the first key came after it.
    virtual void pointerAppeared(SceneObject &cursor) { InitMouse(&cursor); }
    void press(Action &callback);

    UIMessageBoxButtons CurrentButtons_ = UIMessageBoxButtons::Unknown;
    Action CallbackYes_, CallbackNo_;

private:
    void Yes_onClick();
    void No_onClick();
    void layOutText(bool hasTitle);
    struct {
        float y, height, size;
    } below_{}; // the title, as the layout has the text
};
