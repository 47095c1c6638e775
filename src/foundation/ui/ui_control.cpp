#include "foundation/ui/ui_control.h"

#include "base/log.h"
#include "engine/widgets/collider.h"
#include "foundation/core/text_form.h"
#include "foundation/ui/ui_config.h"
#include "foundation/ui/ui_mouse.h"
#include "foundation/ui/window_roots.h"

SCENE_OPTIONAL(UI_Control, ButtonLinked)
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
        Tweener_->setEnabled(false);
    }
    if (ButtonLinked)
        ButtonLinked->clicked = Callback(this, &UI_Control::ButtonLinked_onClick);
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
    if (UI_Config::IsTV)
        InputHandle(KeyCode::LeftArrow, UI_Mouse::cursor());
    co_await nextFrame();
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

void UI_Control::Open() {
    Log::info(name() + "::Open()");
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
    if (!control.object().active())
        control.Open();
}

void UI_Control::CloseWindow(UI_Control &control) {
    if (control.object().active())
        start(CloseWindow_(&control));
}

Task UI_Control::CloseWindow_(Ref<UI_Control> control) {
    Log::info("_CloseWindow");
    const auto state = std::make_shared<UICloseEventState>();
    co_await start(control->BeforeClose(state));
    if (state->Success && control)
        control->Close();
}

void UI_Control::ButtonLinked_onClick() {
    if (!WindowRoots::switchTo(WindowRoots::MainMenu, *this))
        WindowRoots::switchTo(WindowRoots::Login, *this);
    WindowRoots::switchTo(WindowRoots::FinishGame, *this);
}

void UI_Control::InitMouse(SceneObject *cursor) {
    InitButtonLink();
    RePositionMouse(cursor);
}

void UI_Control::RePositionMouse(SceneObject *cursor) {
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

void UI_Control::InitSpriteColor() {
    whiten(ButtonLink.current());
}

void UI_Control::whiten(const SceneObject *object) {
    if (object)
        for (Sprite *sprite : object->componentsBelow<Sprite>())
            sprite->setColor(Color::white());
}

void UI_Control::InputHandle(KeyCode key, SceneObject *cursor) {
    SceneObject *focused = ButtonLink.current();
    if (focused && key == KeyCode::KeypadEnter) {
        if (const BoxCollider *collider = focused->component<BoxCollider>(); collider && collider->enabled())
            focused->click();
        return;
    }
    if (focused) {
        const bool row = key == KeyCode::UpArrow || key == KeyCode::DownArrow;
        if (!row && key != KeyCode::LeftArrow && key != KeyCode::RightArrow)
            return;
        const int by = key == KeyCode::UpArrow || key == KeyCode::LeftArrow ? -1 : 1;
        if (row ? ButtonLink.moveRow(by) : ButtonLink.moveItem(by))
            whiten(focused);
    } else if (key == KeyCode::KeypadEnter) {
        return;
    }
    if (cursor)
        RePositionMouse(cursor);
}
