#include "foundation/ui/ui_control.h"

#include "base/log.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/text_input.h"
#include "foundation/core/text_form.h"
#include "foundation/ui/message_boxes.h"
#include "foundation/ui/ui_config.h"
#include "foundation/ui/ui_mouse.h"
#include "foundation/ui/window_root.h"

#include <algorithm>

SCENE_OPTIONAL(UI_Control, ButtonLinked, BackButton)
SCENE_FIELDS(UI_Control, IsReady)

namespace {

std::string placeForm(Vec3 place) {
    return "(" + numberForm(place.x) + ", " + numberForm(place.y) + ", " + numberForm(place.z) + ")";
}

} // namespace

void UI_Control::Init() {
    PlayingTween_ = false;
    Tweener_ = component<TweenPosition>();
    if (Tweener_) {
        Tweener_->finished = Callback(this, &UI_Control::TweenFinished);
        Tweener_->rewind();
    }
    if (ButtonLinked)
        ButtonLinked->clicked = Callback(this, &UI_Control::ButtonLinked_onClick);
    if (BackButton && BackButton->clicked.empty())
        BackButton->clicked = Callback(this, &UI_Control::leave);
}

void UI_Control::play(bool forward) {
    if (!Tweener_)
        return;
    Tweener_->play(forward);
    PlayingTween_ = Tweener_->enabled(); // without a duration it is over already
}

Task UI_Control::Show() {
    play(true);
    co_await WaitForTweenComplete();
    co_await nextFrame();
    showFocus(); // whoever opened this may have had the pointer in this frame
}

Task UI_Control::BeforeClose(CloseState) {
    play(false);
    co_await WaitForTweenComplete();
    co_await nextFrame();
}

Task UI_Control::Hide() {
    object().setActive(false);
    co_await nextFrame();
}

Task UI_Control::WaitForTweenComplete() {
    if (!Tweener_)
        PlayingTween_ = false;
    while (PlayingTween_ && object().active()) // a hidden window does not move
        co_await nextFrame();
}

void UI_Control::open(std::string_view window) {
    if (WindowRoot *root = WindowRoots::current())
        root->open(window);
}

void UI_Control::openBeside(std::string_view window) {
    if (WindowRoot *root = WindowRoots::current())
        root->openBeside(window);
}

void UI_Control::leave() {
    if (WindowRoot *root = WindowRoots::current())
        root->leave(*this);
    else
        CloseWindow(*this);
}

void UI_Control::Open() {
    Log::info(name() + "::Open()");
    setClosing(false);
    object().setActive(true);
    start(Show());
}

void UI_Control::Close() {
    if (!object().active())
        return;
    Log::info(name() + "::Close()");
    start(Hide());
}

void UI_Control::OpenWindow(UI_Control &control) {
    if (WindowRoot *root = WindowRoots::current())
        root->OpenWindow(control);
    else if (!control.IsOpen())
        control.Open();
}

void UI_Control::CloseWindow(UI_Control &control) {
    if (WindowRoot *root = WindowRoots::current())
        root->CloseWindow(control);
    else if (control.IsOpen())
        start(control.TryClose(std::make_shared<UICloseEventState>()));
}

void UI_Control::setClosing(bool closing) {
    if (std::exchange(closing_, closing) != closing)
        closing ? BoxCollider::goes(object()) : BoxCollider::showsAnew(object());
}

Task UI_Control::TryClose(CloseState state) {
    setClosing(true);
    co_await BeforeClose(state);
    state->Success &= closing_;
    setClosing(false);
    if (state->Success)
        Close();
}

void UI_Control::ButtonLinked_onClick() {
    if (!WindowRoots::switchTo(WindowRoots::MainMenu, *this))
        WindowRoots::switchTo(WindowRoots::Login, *this);
    WindowRoots::switchTo(WindowRoots::FinishGame, *this);
}

// --- Windows within this one, and the way back.

void UI_Control::OpenInner(UI_Control &control) {
    if (inner_ && inner_.get() != &control)
        inner_->Close(); // at once: they stand in the same place
    inner_ = &control;
    inInner_ = false;
    control.Open();
}

bool UI_Control::GoBack() {
    constexpr std::string_view kWaysBack[] = {"BackButton", "Button_Cancel", "Cancel"};
    Button *found = nullptr;
    for (Button *button : object().componentsBelow<Button>()) {
        const bool isInner = inner_ && button->object().isBelow(inner_->object());
        if (std::ranges::find(kWaysBack, button->name()) != std::end(kWaysBack) && (!found || !isInner))
            found = button; // the window's own before its inner window's
    }
    if (found)
        found->object().click();
    return found != nullptr;
}

// --- The remote.

bool UI_Control::HasNextLayer() const {
    return ButtonLink.hasNextRow() || (innerIsOpen() && (!inInner_ || inner_->HasNextLayer()));
}

bool UI_Control::HasPreLayer() const {
    return inInner_ || ButtonLink.hasPreviousRow();
}

bool UI_Control::innerTakes(KeyCode key, SceneObject *cursor) {
    if (!innerIsOpen())
        return inInner_ = false;
    if (inInner_ && (key != KeyCode::UpArrow || inner_->HasPreLayer())) {
        inner_->InputHandle(key, cursor);
    } else if (inInner_) {
        inInner_ = false;
        RePositionMouse(cursor);
    } else if (key == KeyCode::DownArrow && !ButtonLink.hasNextRow()) {
        inInner_ = true;
        inner_->InitMouse(cursor);
    } else {
        return false;
    }
    return true;
}

void UI_Control::SetUpButtonLink(FocusRows rows) {
    rows.focus(ButtonLink.current());
    ButtonLink = std::move(rows);
}

// Over a table without a window there is only this one.
void UI_Control::showFocus() {
    if (WindowRoot *root = WindowRoots::current(); root && root->hasFront())
        root->showFocus();
    else if (UI_Config::IsTV)
        RePositionMouse(UI_Mouse::cursor());
}

void UI_Control::InitMouse(SceneObject *cursor) {
    inInner_ = false;
    InitButtonLink();
    RePositionMouse(cursor);
}

void UI_Control::RePositionMouse(SceneObject *cursor) {
    if (inInner_ && innerIsOpen())
        return inner_->RePositionMouse(cursor);
    settleFocus();
    if (openBox())
        return; // it has the pointer, and asks for this when it closes
    const SceneObject *focused = ButtonLink.current();
    if (!focused || !cursor) {
        Log::info(std::string("[Mouse] no ") + (cursor ? "focus" : "pointer"));
        return;
    }
    Log::info("[Mouse] " + placeForm(cursor->position()) + " >> " + focused->name() + ": " + placeForm(focused->position()));
    cursor->setPosition(focused->position());
}

void UI_Control::MoveMouse(SceneObject *cursor, SceneObject *target) {
    if (cursor && target)
        cursor->setPosition(target->position());
}

// A slider keeps left and right.
bool UI_Control::controlTakes(SceneObject &focused, KeyCode key) {
    constexpr float kStep = 0.1f;
    Slider *slider = focused.component<Slider>();
    const int by = key == KeyCode::LeftArrow ? -1 : key == KeyCode::RightArrow ? 1 : 0;
    if (slider && by != 0)
        slider->setValue(slider->value() + kStep * static_cast<float>(by));
    return slider && by != 0;
}

void UI_Control::confirm(SceneObject &focused) {
    const BoxCollider *collider = focused.component<BoxCollider>();
    if (collider && collider->enabled() && collider->shownSince() <= World::current().time().watchedNow) // it is not on its way out
        focused.click();
}

void UI_Control::InputHandle(KeyCode key, SceneObject *cursor) {
    if (innerTakes(key, cursor))
        return;
    settleFocus();
    SceneObject *focused = ButtonLink.current();
    if (focused && key == KeyCode::KeypadEnter)
        return confirm(*focused);
    if (key == KeyCode::KeypadEnter || (focused && controlTakes(*focused, key)))
        return;
    if (ButtonLink.takes(key))
        RePositionMouse(cursor);
}

// --- Fields.

void UI_Control::linkFields(const Ref<Button> &sends) {
    const std::vector<TextInput *> fields = object().componentsBelow<TextInput>(true);
    for (std::size_t i = 0; i + 1 < fields.size(); ++i)
        fields[i]->submitted = Callback(this, &UI_Control::typeIn, Ref<TextInput>(fields[i + 1]));
    fields.back()->submitted = Callback(this, [sends] { confirm(sends->object()); });
}

void UI_Control::refuse(const Ref<TextInput> &field, const std::string &title, const std::string &text) {
    tell(title, text, Callback(this, &UI_Control::typeAtOnce, field));
}

void UI_Control::typeAtOnce(Ref<TextInput> field) {
    if (TextInput::typesAtOnce())
        typeIn(field);
    else
        field->offerAnew(); // to whoever presses it
}

// The focus comes along: the arrows go on from there.
void UI_Control::typeIn(Ref<TextInput> field) {
    if (ButtonLink.focus(&field->object()))
        showFocus();
    field->offerAnew();
    field->object().click();
}
