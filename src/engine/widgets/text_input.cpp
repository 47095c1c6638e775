#include "engine/widgets/text_input.h"

#include "engine/platform/input.h"
#include "engine/platform/localisation.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/widgets/widget_system.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>

SCENE_FIELDS(TextInput, label, placeholderKey, validation, limit, hidden)
SCENE_OPTIONAL(TextInput, caret)
SCENE_PROPERTY(TextInput, value, &TextInput::value, &TextInput::setValue)
SCENE_ELEMENT("input", "Sprite", "BoxCollider", "TextInput")

namespace {

bool isLetter(char32_t c) {
    return (c | 32) >= 'a' && (c | 32) <= 'z';
}
bool isDigit(char32_t c) {
    return c >= '0' && c <= '9';
}
bool continues(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}
int countCharacters(std::string_view text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), [](char c) { return !continues(c); }));
}

} // namespace

bool TextInput::allows(char32_t c, std::size_t at) const {
    switch (validation) {
    case Validation::None:
        return c >= ' ' && c != 127;
    case Validation::Integer:
        return isDigit(c) || (c == '-' && at == 0 && !value_.starts_with('-'));
    case Validation::Float:
        return isDigit(c) || (c == '-' && at == 0 && !value_.starts_with('-')) || (c == '.' && value_.find('.') == value_.npos);
    case Validation::Alphanumeric:
        return isLetter(c) || isDigit(c);
    case Validation::Username:
        return isLetter(c) || isDigit(c) || c == '_';
    case Validation::Name:
        return c > ' ' && c != 127;
    case Validation::Password:
        return c > ' ' && c < 127;
    }
    return false;
}

void TextInput::setValue(const std::string &value) {
    if (value == value_)
        return;
    value_ = value;
    caretAt_ = value_.size();
    show();
    if (telling_)
        return;
    telling_ = true;
    const Ref<TextInput> self = this;
    changed();
    if (self)
        telling_ = false;
}

void TextInput::insert(std::string_view text) {
    std::string next = value_;
    std::size_t caret = std::min(caretAt_, next.size());
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t begin = at;
        const char32_t character = nextCharacter(text, at);
        if (!allows(character, caret) || (limit > 0 && countCharacters(next) >= limit))
            continue;
        next.insert(caret, text.substr(begin, at - begin));
        caret += at - begin;
    }
    setValue(next);
    caretAt_ = std::min(caret, value_.size());
    show();
}

void TextInput::erase(bool forward) {
    const std::size_t from = caretAt_;
    moveCaret(forward ? 1 : -1);
    std::string next = value_;
    const std::size_t low = std::min(from, caretAt_);
    next.erase(low, std::max(from, caretAt_) - low);
    setValue(next);
    caretAt_ = std::min(low, value_.size());
    show();
}

void TextInput::moveCaret(int by) {
    const auto step = [&](int direction) {
        do
            caretAt_ += static_cast<std::size_t>(direction);
        while (caretAt_ > 0 && caretAt_ < value_.size() && continues(value_[caretAt_]));
    };
    if (by < 0 ? caretAt_ > 0 : caretAt_ < value_.size())
        step(by);
    blink_ = 0;
    show();
}

void TextInput::setSelected(bool selected) {
    if (WidgetSystem *system = WidgetSystem::current())
        system->select(selected ? &object() : nullptr);
    else
        onSelect(selected);
}

void TextInput::onSelect(bool selected) {
    selected_ = selected;
    composition_.clear();
    caretAt_ = value_.size();
    if (selected && SDL_WasInit(SDL_INIT_VIDEO))
        SDL_StartTextInput();
    else if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_StopTextInput();
    show();
}

void TextInput::onDisable() {
    if (selected_)
        setSelected(false);
}

void TextInput::onFrame() {
    if (!selected_)
        return;
    const Input &input = Input::current();
    if (composition_ != input.composition()) {
        composition_ = input.composition();
        show();
    }
    if (!input.typed().empty())
        insert(input.typed());
    const bool control = input.isHeld(KeyCode::LeftControl) || input.isHeld(KeyCode::RightControl);
    if (control && input.wentDown(static_cast<KeyCode>('v')))
        if (char *pasted = SDL_WasInit(SDL_INIT_VIDEO) ? SDL_GetClipboardText() : nullptr) {
            insert(pasted);
            SDL_free(pasted);
        }
    if (composition_.empty()) {
        if (input.wentDown(KeyCode::Backspace))
            erase(false);
        if (input.wentDown(KeyCode::Delete))
            erase(true);
        if (input.wentDown(KeyCode::LeftArrow))
            moveCaret(-1);
        if (input.wentDown(KeyCode::RightArrow))
            moveCaret(1);
        if (input.wentDown(KeyCode::Return) || input.wentDown(KeyCode::KeypadEnter)) {
            setSelected(false);
            submitted();
            return;
        }
    }
    blink_ += World::current().time().realFrameSeconds;
    if (caret)
        caret->object().setActive(selected_ && std::fmod(blink_, 1.0) < 0.5);
}

std::string TextInput::shownText() const {
    if (hidden)
        return std::string(static_cast<std::size_t>(countCharacters(value_)), '*');
    std::string text = value_;
    return text.insert(std::min(caretAt_, text.size()), composition_);
}

void TextInput::show() {
    if (!label)
        return;
    const std::string text = shownText();
    const bool placeholder = text.empty() && !selected_ && !placeholderKey.empty();
    label->setMarkup(false);
    label->setAlpha(placeholder ? 0.5f : 1);
    label->setText(placeholder ? Localisation::current().text(placeholderKey) : text);
    if (!caret)
        return;
    caret->object().setActive(selected_);
    const auto &carets = label->layout().carets;
    const std::size_t character = static_cast<std::size_t>(countCharacters(std::string_view(value_).substr(0, caretAt_)) + countCharacters(composition_));
    const Vec2 origin = label->textOrigin();
    const float x = carets.empty() ? 0 : carets[std::min(character, carets.size() - 1)].x;
    caret->object().setLocalPosition(label->object().localPosition() + Vec3(origin.x + x, 0, 0));
}
