// TextInput: one line that the player types: keyboard, input methods, paste, selection. `changed` runs on every new
// value, also when code sets it; a listener that sets the value again does not run it a second time.
#pragma once

#include "engine/scene/event_list.h"
#include "engine/widgets/label.h"

class TextInput : public Component {
public:
    enum class Validation { None, Integer, Float, Alphanumeric, Username, Name, Password };

    Ref<Label> label;
    Ref<Widget> caret;
    std::string placeholderKey; // shown, greyed, while it is empty
    Validation validation = Validation::None;
    int limit = 0; // characters; 0: any number
    bool hidden = false; // shows stars

    const std::string &value() const { return value_; }
    void setValue(const std::string &value);
    bool isSelected() const { return selected_; }
    void setSelected(bool selected);
    EventList changed, submitted;

    void onCreate() override { show(); }
    void onSelect(bool selected) override;
    void onFrame() override;
    void onDisable() override;

private:
    bool allows(char32_t character, std::size_t at) const;
    void insert(std::string_view text);
    void erase(bool forward);
    void moveCaret(int by);
    void show();
    std::string shownText() const;

    std::string value_, composition_;
    std::size_t caretAt_ = 0; // bytes
    bool selected_ = false, telling_ = false;
    double blink_ = 0;
};

template <>
struct EnumNames<TextInput::Validation> {
    using V = TextInput::Validation;
    static constexpr std::pair<std::string_view, V> kNames[] = {
        {"none", V::None}, {"integer", V::Integer}, {"float", V::Float}, {"alphanumeric", V::Alphanumeric},
        {"username", V::Username}, {"name", V::Name}, {"password", V::Password}};
};
