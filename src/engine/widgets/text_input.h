// TextInput: what the player types: keyboard, input methods, paste, selection. `changed` runs on every new value, also
// when code sets it; a listener that sets the value again does not run it a second time.
//
// One line moves with the caret; with a label that wraps, as many lines as the text needs. While it is selected (see
// SceneObject::select) it takes the keyboard. Return ends typing and submits, but not a quick second one, before anybody has
// seen the caret or typed. Several lines submit nothing, and on a desktop Return does not even end them: whoever presses it
// there wants a new line and types on. Escape, the number pad's Enter and a gamepad's button end typing there, too.
#pragma once

#include "engine/platform/input.h"
#include "engine/scene/event_list.h"
#include "engine/widgets/label.h"

// Draws the caret, the selected part and what an input method composes.
class InputMarks : public Widget {
public:
    struct Mark {
        Vec2 low, high;
        float alpha;
        bool operator==(const Mark &) const = default;
    };
    void show(std::vector<Mark> marks);

protected:
    void build(std::vector<WidgetQuad> &quads) override;

private:
    std::vector<Mark> marks_;
};

class TextInput : public Component {
public:
    enum class Validation { None, Integer, Float, Alphanumeric, Username, Name, Password };

    Ref<Label> label;
    Ref<InputMarks> marks;
    Ref<SceneObject> keyPad;    // where one types on the screen, in place of the system's keyboard
    std::string placeholderKey; // shown, greyed, while it is empty
    Validation validation = Validation::None;
    int limit = 0;       // characters; 0: any number
    bool hidden = false; // shows a dot for each character
    Vec2 margin{28, 16}; // between its own edge and the text

    // A desktop has its keyboard at hand: typing may begin without a press on the field.
    static bool typesAtOnce();

    const std::string &value() const { return value_; }
    void setValue(const std::string &value);
    void setSelected(bool selected);
    void selectAll();
    // What stands here may be wrong: typing replaces it, whichever way the caret comes. Several lines are only corrected.
    void offerAnew();
    std::string selectedText() const;
    EventList changed, submitted;

    void onCreate() override;
    void onSelect(bool selected) override;
    void onPress(bool down) override;
    void onClick() override; // the remote opens it so
    void onDrag(Vec2 movement) override;
    void onDoubleClick() override { selectAll(); }
    void onFrame() override;
    void onDisable() override;

private:
    bool allows(char32_t character, const std::string &text, std::size_t at) const;
    bool wraps() const { return label && label->overflow() == TextOverflow::Wrap; }
    void insert(std::string_view text);
    void eraseSelected();
    void moveCaret(std::size_t to, bool selecting);
    std::size_t next(std::size_t from, int direction) const;
    std::size_t characterAt(Vec2 canvasPlace);

    void takeKeys(const Input &input);
    bool struck(const Input &input, KeyCode key, bool &anyHeld);

    void show();
    std::string shownText() const;
    void fitLine(const std::string &text, std::size_t caret);
    void showMarks();
    bool hasOwnKeys() const;
    void tellCaretPlace();
    Vec2 placeOf(std::size_t character); // its left bottom, from the input's place

    std::string value_, composition_;
    std::size_t caret_ = 0, anchor_ = 0; // bytes; the selected part lies between them
    std::size_t first_ = 0;              // the first character in view
    bool selected_ = false, telling_ = false, ready_ = false;
    bool edited_ = false;  // since it was selected
    double enteredAt_ = 0; // the key or press that leads here does nothing else
    double blink_ = 0, untilRepeat_ = 0;
};

// Keys on the screen, each a button named after what it types: "0" to "9", "erase", "done".
class KeyPad : public Component {
public:
    void onCreate() override;

private:
    void press(std::string key);
};

ENUM_NAMES(TextInput::Validation, None, Integer, Float, Alphanumeric, Username, Name, Password)
