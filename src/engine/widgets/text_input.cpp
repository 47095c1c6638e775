#include "engine/widgets/text_input.h"

#include "base/utf8.h"
#include "engine/platform/confirm_keys.h"
#include "engine/platform/device.h"
#include "engine/platform/localisation.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/widgets/button.h"
#include "engine/widgets/widget_system.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(TextInput, label, placeholderKey, validation, limit, hidden, margin)
SCENE_OPTIONAL(TextInput, marks, keyPad)
SCENE_PROPERTY(TextInput, value, &TextInput::value, &TextInput::setValue)
SCENE_ELEMENT("input", "Sprite", "BoxCollider", "TextInput")
SCENE_CLASS(InputMarks)
SCENE_ELEMENT("marks", "InputMarks")
SCENE_CLASS(KeyPad)

namespace {

constexpr double kBlink = 1;                              // seconds for on and off
constexpr double kRepeatAfter = 0.45, kRepeatEach = 0.04; // of a key that is held

bool isLetter(char32_t c) {
    return (c | 32) >= 'a' && (c | 32) <= 'z';
}
bool isDigit(char32_t c) {
    return c >= '0' && c <= '9';
}
std::size_t countCharacters(std::string_view text) {
    std::size_t count = 0;
    for (; !text.empty(); ++count)
        nextCharacter(text);
    return count;
}
// The byte at which a character begins.
std::size_t byteOf(std::string_view text, std::size_t character) {
    std::string_view rest = text;
    while (character-- > 0 && !rest.empty())
        nextCharacter(rest);
    return text.size() - rest.size();
}

} // namespace

// --- The value.

// Whether a character may stand at that place of a text.
bool TextInput::allows(char32_t c, const std::string &text, std::size_t at) const {
    const bool sign = c == '-' && at == 0 && !text.starts_with('-');
    switch (validation) {
    case Validation::None:
        return c >= ' ' && c != 127;
    case Validation::Integer:
        return isDigit(c) || sign;
    case Validation::Float:
        return isDigit(c) || sign || (c == '.' && text.find('.') == text.npos);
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
    caret_ = anchor_ = value_.size();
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
    edited_ = true;
    std::string value = value_;
    const std::size_t low = std::min(caret_, anchor_), selected = std::max(caret_, anchor_) - low;
    value.erase(low, selected);
    std::size_t caret = low, count = countCharacters(value);
    while (!text.empty()) {
        char32_t character = nextCharacter(text);
        if (!allows(character, value, caret))
            character = narrow(character);
        if (!allows(character, value, caret) || (limit > 0 && count >= static_cast<std::size_t>(limit)))
            continue;
        std::string typed;
        appendCharacter(typed, character);
        value.insert(caret, typed);
        caret += typed.size();
        ++count;
    }
    const Ref<TextInput> self = this;
    setValue(value);
    // A listener may have made it shorter, or have ended the input.
    if (self)
        moveCaret(value_ == value ? caret : std::min(caret, value_.size()), false);
}

void TextInput::eraseSelected() {
    if (caret_ != anchor_)
        insert("");
}

// --- Caret and selection.

std::size_t TextInput::next(std::size_t from, int direction) const {
    if (direction > 0)
        return from + byteOf(std::string_view(value_).substr(from), 1);
    if (direction < 0 && from > 0)
        do
            --from;
        while (from > 0 && (static_cast<unsigned char>(value_[from]) & 0xC0) == 0x80);
    return from;
}

void TextInput::moveCaret(std::size_t to, bool selecting) {
    caret_ = to;
    if (!selecting)
        anchor_ = to;
    blink_ = 0;
    show();
}

void TextInput::selectAll() {
    anchor_ = 0;
    moveCaret(value_.size(), true);
}

void TextInput::offerAnew() {
    if (!wraps())
        selectAll();
}

std::string TextInput::selectedText() const {
    const std::size_t low = std::min(caret_, anchor_);
    return hidden ? std::string() : value_.substr(low, std::max(caret_, anchor_) - low);
}

// --- Keyboard and pointer.

bool TextInput::typesAtOnce() {
    return !Input::current().typesOnScreen() && !Device::current().isTelevision();
}

void TextInput::setSelected(bool selected) {
    onSelect(selected);
}

void TextInput::onSelect(bool selected) {
    if (selected == selected_)
        return;
    selected_ = selected;
    composition_.clear();
    const Ref<TextInput> self = this;
    if (!selected) // what is typed or composed belongs here, not into the next field
        if (const std::string text = Input::current().takeTyped() + Input::current().takeComposition(); !text.empty())
            insert(text);
    if (!self)
        return;
    WidgetSystem *system = WidgetSystem::current();
    if (system && (selected || system->selected() == &object()))
        system->select(selected ? &object() : nullptr);
    if (hasOwnKeys())
        keyPad->setActive(selected);
    Input::current().wantText(std::nullopt);
    edited_ = false;
    enteredAt_ = World::current().time().watchedNow;
    if (selected && hidden) // nobody can correct dots
        anchor_ = 0;
    moveCaret(value_.size(), selected);
}

bool TextInput::hasOwnKeys() const {
    return keyPad && Input::current().typesOnScreen();
}

void TextInput::onDisable() {
    setSelected(false);
}

void TextInput::onClick() {
    setSelected(true);
    Input::current().openKeyboard();
}

void TextInput::onPress(bool down) {
    const bool staysMarked = caret_ != anchor_ && enteredAt_ == World::current().time().watchedNow;
    if (const WidgetSystem *system = WidgetSystem::current(); down && system && !hidden && !staysMarked)
        moveCaret(characterAt(system->pointerPlace()), false);
}

void TextInput::onDrag(Vec2) {
    if (const WidgetSystem *system = WidgetSystem::current(); system && !hidden)
        moveCaret(characterAt(system->pointerPlace()), true);
}

void TextInput::onFrame() {
    const WidgetSystem *system = WidgetSystem::current();
    if (!selected_ || (system && !system->inputEnabled()))
        return;
    Input &input = Input::current();
    if (composition_ != input.composition()) {
        eraseSelected();
        composition_ = input.composition();
        show();
    }
    if (const std::string typed = input.takeTyped(); !typed.empty())
        insert(typed);
    // While an input method is at work the keys are its own.
    if (composition_.empty())
        takeKeys(input);
    const bool wasOn = blink_ < kBlink / 2;
    blink_ = std::fmod(blink_ + World::current().time().realFrameSeconds, kBlink);
    if (wasOn != (blink_ < kBlink / 2))
        showMarks();
}

// True in the frame in which the key goes down, and again and again while it is held.
bool TextInput::struck(const Input &input, KeyCode key, bool &anyHeld) {
    if (input.wentDown(key)) {
        untilRepeat_ = kRepeatAfter;
        return anyHeld = true;
    }
    if (!input.isHeld(key) || std::exchange(anyHeld, true))
        return false;
    untilRepeat_ -= World::current().time().realFrameSeconds;
    if (untilRepeat_ > 0)
        return false;
    untilRepeat_ += kRepeatEach;
    return true;
}

void TextInput::takeKeys(const Input &input) {
    const bool shift = input.isHeld(KeyCode::LeftShift) || input.isHeld(KeyCode::RightShift);
    const bool control = input.isHeld(KeyCode::LeftControl) || input.isHeld(KeyCode::RightControl);
    bool anyHeld = false;
    for (const auto &[key, direction] : {std::pair(KeyCode::Backspace, -1), std::pair(KeyCode::Delete, 1)})
        if (struck(input, key, anyHeld)) {
            if (caret_ == anchor_)
                caret_ = next(caret_, direction);
            eraseSelected();
        }
    for (const auto &[key, direction] : {std::pair(KeyCode::LeftArrow, -1), std::pair(KeyCode::RightArrow, 1)})
        if (struck(input, key, anyHeld))
            moveCaret(next(caret_, direction), shift);
    if (input.wentDown(KeyCode::Home))
        moveCaret(0, shift);
    if (input.wentDown(KeyCode::End))
        moveCaret(value_.size(), shift);
    if (control && input.wentDown(static_cast<KeyCode>('a')))
        selectAll();
    const bool cuts = control && input.wentDown(static_cast<KeyCode>('x'));
    if (cuts || (control && input.wentDown(static_cast<KeyCode>('c'))))
        Input::current().copy(selectedText());
    if (cuts && !hidden)
        eraseSelected();
    if (control && input.wentDown(static_cast<KeyCode>('v')))
        Input::current().paste();
    const bool returnEnds = !wraps() || !typesAtOnce();
    const bool confirms = std::ranges::any_of(kConfirmKeys, [&](KeyCode key) {
        return key != KeyCode::Space && (key != KeyCode::Return || returnEnds) && input.wentDown(key);
    });
    const double since = World::current().time().watchedNow - enteredAt_;
    if (!selected_ || since == 0 || (confirms && !edited_ && since < WidgetTouches::kSeen))
        return;
    if (confirms) {
        setSelected(false);
        if (!wraps())
            submitted();
    } else if (input.wentDown(KeyCode::Escape) || (!wraps() && input.verticalWentDown() != 0)) {
        setSelected(false);
    }
}

// --- The look.

void TextInput::onCreate() {
    ready_ = true;
    if (keyPad)
        keyPad->setActive(false);
    label->setMarkup(false);
    label->setAlign(0);
    const Widget *own = component<Widget>();
    const Vec2 room = own ? own->size() - margin * 2.0f : label->size();
    const Vec2 corner = own ? Vec2(own->low().x, own->high().y) + margin * Vec2(1, -1) : Vec2(0);
    label->setPivot(wraps() ? Vec2(0, 1) : Vec2(0, 0.5f));
    label->object().setLocalPosition({corner.x, wraps() ? corner.y : corner.y - room.y / 2, 0});
    if (wraps())
        label->setWidth(room.x);
    show();
}

std::string TextInput::shownText() const {
    if (hidden) {
        std::string dots;
        for (std::size_t left = countCharacters(value_); left > 0; --left)
            dots += "•";
        return dots;
    }
    std::string text = value_;
    return text.insert(std::min(caret_, text.size()), composition_);
}

void TextInput::show() {
    if (!ready_ || !label)
        return;
    if (Sprite *own = component<Sprite>())
        own->setState(selected_ ? "_focus" : "");
    const std::string text = shownText();
    const bool placeholder = text.empty() && !selected_ && !placeholderKey.empty();
    label->setAlpha(placeholder ? 0.5f : 1);
    if (placeholder) {
        label->setKey(placeholderKey);
        first_ = 0;
    } else {
        fitLine(text, countCharacters(std::string_view(value_).substr(0, caret_)) + (hidden ? 0 : countCharacters(composition_)));
    }
    showMarks();
    tellCaretPlace();
}

// An input method shows its choices beside the caret.
void TextInput::tellCaretPlace() {
    const WidgetSystem *system = WidgetSystem::current();
    if (!selected_ || !system)
        return;
    const std::size_t caret = countCharacters(std::string_view(value_).substr(0, caret_));
    const Vec2 top = placeOf(caret) + Vec2(0, label->fontSize());
    Input::current().wantText(system->toPixels(Vec2(object().worldMatrix() * Vec4(top, 0, 1))), hasOwnKeys());
}

// Shows the part of a long line that has the caret in it.
void TextInput::fitLine(const std::string &text, std::size_t caret) {
    label->setText(text);
    const Widget *own = component<Widget>();
    if (wraps() || !own) {
        first_ = 0;
        return;
    }
    const float room = own->width() - margin.x * 2;
    const std::vector<Vec2> carets = label->layout().carets;
    if (carets.empty())
        return;
    const std::size_t end = carets.size() - 1;
    const auto width = [&](std::size_t from, std::size_t to) { return carets[to].x - carets[from].x; };
    caret = std::min(caret, end);
    first_ = std::min(first_, caret);
    while (width(first_, caret) > room)
        ++first_;
    while (first_ > 0 && width(first_ - 1, end) <= room)
        --first_;
    std::size_t last = caret;
    while (last < end && width(first_, last + 1) <= room)
        ++last;
    const std::size_t from = byteOf(text, first_);
    label->setText(text.substr(from, byteOf(text, last) - from));
}

Vec2 TextInput::placeOf(std::size_t character) {
    const std::vector<Vec2> &carets = label->layout().carets;
    const Vec2 origin = label->textOrigin() + Vec2(label->object().localPosition());
    if (carets.empty())
        return origin - Vec2(0, label->fontSize());
    const Vec2 caret = carets[std::min(character - std::min(character, first_), carets.size() - 1)];
    return {origin.x + caret.x, origin.y - caret.y - label->fontSize()};
}

std::size_t TextInput::characterAt(Vec2 canvasPlace) {
    if (!label || value_.empty())
        return 0;
    const Vec2 place = Vec2(glm::inverse(object().worldMatrix()) * Vec4(canvasPlace, 0, 1));
    std::size_t best = 0;
    float nearest = 1e9f;
    for (std::size_t i = first_; i < first_ + label->layout().carets.size(); ++i) {
        const Vec2 way = placeOf(i) + Vec2(0, label->fontSize() / 2) - place;
        if (const float distance = std::abs(way.x) + std::abs(way.y) * 10; distance < nearest) { // the line comes first
            nearest = distance;
            best = i;
        }
    }
    return byteOf(value_, best);
}

void TextInput::showMarks() {
    if (!marks)
        return;
    std::vector<InputMarks::Mark> all;
    const float height = label->fontSize();
    const auto line = [&](std::size_t from, std::size_t to, float thickness, float alpha) {
        for (std::size_t i = from; i < to; ++i)
            if (const Vec2 a = placeOf(i), b = placeOf(i + 1); b.x > a.x)
                all.push_back({a, Vec2(b.x, a.y + thickness), alpha});
    };
    const std::size_t caret = countCharacters(std::string_view(value_).substr(0, caret_));
    const std::size_t anchor = countCharacters(std::string_view(value_).substr(0, anchor_));
    const std::size_t composed = hidden ? 0 : countCharacters(composition_);
    if (selected_) {
        line(std::min(caret, anchor), std::max(caret, anchor), height, 0.3f);
        line(caret, caret + composed, 3, 1);
        if (blink_ < kBlink / 2) {
            const Vec2 at = placeOf(caret + composed);
            all.push_back({at - Vec2(2, 0), at + Vec2(2, height), 1});
        }
    }
    marks->show(std::move(all));
}

void InputMarks::show(std::vector<Mark> marks) {
    if (marks == marks_)
        return;
    marks_ = std::move(marks);
    changed();
}

void InputMarks::build(std::vector<WidgetQuad> &quads) {
    for (const Mark &mark : marks_)
        quads.push_back(WidgetQuad::rectangle(nullptr, mark.low, mark.high, {0, 0, 1, 1}, color().withAlpha(mark.alpha)));
}

// --- Keys on the screen.

void KeyPad::onCreate() {
    for (Button *button : object().componentsBelow<Button>(true))
        button->clicked = Callback(this, &KeyPad::press, button->name());
}

void KeyPad::press(std::string key) {
    const KeyCode code = key == "erase" ? KeyCode::Backspace : key == "done" ? KeyCode::Return : KeyCode::None;
    code == KeyCode::None ? Input::current().keyOnScreen(key) : Input::current().keyOnScreen(code);
}
