#include "tests/specimen/specimen_root.h"

#include "engine/platform/localisation.h"
#include "engine/scene/scenes.h"
#include "engine/widgets/popup_list.h"
#include "engine/widgets/text_input.h"
#include "engine/widgets/widget_system.h"
#include "foundation/ui/loading_box.h"
#include "foundation/ui/message_boxes.h"
#include "foundation/ui/sound_manager.h"
#include "foundation/ui/ui_config.h"
#include "foundation/ui/ui_control.h"
#include "foundation/ui/ui_mouse.h"

SCENE_CLASS(SpecimenRoot)
SCENE_CLASS(SpecimenLogo)

namespace {

constexpr double kLogoSeconds = 1.2;

bool isWaiting() {
    const UI_LoadingBox *box = UI_LoadingBox::Share;
    return box && box->IsOpen();
}

bool isTyping() {
    const WidgetSystem *widgets = WidgetSystem::current();
    const SceneObject *selected = widgets ? widgets->selected() : nullptr;
    return selected && selected->component<TextInput>();
}

// The remote's key of this frame, all confirm keys being one.
KeyCode pressedKey(const Input &input) {
    if (const int way = input.verticalWentDown(); way != 0)
        return way > 0 ? KeyCode::UpArrow : KeyCode::DownArrow;
    if (const int way = input.horizontalWentDown(); way != 0)
        return way > 0 ? KeyCode::RightArrow : KeyCode::LeftArrow;
    for (const KeyCode key : UI_Config::usedKeyCodes)
        if (input.wentDown(key))
            return KeyCode::KeypadEnter;
    return KeyCode::None;
}

} // namespace

Task SpecimenLogo::show() {
    co_await seconds(kLogoSeconds);
    World::current().system<Scenes>()->loadBehindFade("Specimen_Door", 0.4f, 0.4f);
}

void SpecimenRoot::onCreate() {
    WindowRoots::set(WindowRoots::MainMenu, this);
}

void SpecimenRoot::onStart() {
    const std::vector<Button *> buttons = object().componentsBelow<Button>(true);
    for (UI_Control *window : object().componentsBelow<UI_Control>(true)) {
        for (Button *button : buttons)
            if (button->name() == "To_" + window->name())
                window->ButtonLinked = button;
        window->Init();
        window->object().setActive(false);
        windows_.push_back(window);
    }
    for (Button *button : buttons)
        if (button->name() == "BackButton")
            button->clicked = Callback(this, &SpecimenRoot::goHome);
    goHome();
}

void SpecimenRoot::SwitchWindow(UI_Control &window) {
    if (!window.IsReady) {
        UI_MessageBox::Share->Show("", Localisation::current().text("System_FeatureNotReady_Content"), UIMessageBoxButtons::OK, nullptr, nullptr);
        return;
    }
    if (switching_)
        return;
    if (SoundManager *sounds = SoundManager::share; sounds && current_)
        sounds->playAction();
    start(SwitchWindow_(&window));
}

Task SpecimenRoot::SwitchWindow_(Ref<UI_Control> window) {
    switching_ = true;
    const auto state = std::make_shared<UICloseEventState>();
    if (current_ && current_.get() != window.get()) {
        co_await start(current_->BeforeClose(state));
        if (state->Success)
            current_->Close();
    }
    switching_ = false;
    if (!state->Success)
        co_return;
    current_ = window;
    window->Open();
    if (UI_Config::IsTV)
        window->InitMouse(UI_Mouse::cursor());
}

void SpecimenRoot::goHome() {
    SwitchWindow(*windows_.front());
}

void SpecimenRoot::goBack() {
    const Localisation &words = Localisation::current();
    if (PopupList *list = PopupList::opened())
        list->close();
    else if (DialogBox *box = openBox())
        box->Close();
    else if (isWaiting() || switching_)
        return;
    else if (current_.get() != windows_.front().get())
        goHome();
    else
        UI_MessageBox_Quit::Share->Show(words.text("System_Quit_Title"), words.text("System_Quit_Content"), UIMessageBoxButtons::YesNo,
                                        [] { World::current().quit(); }, nullptr);
}

void SpecimenRoot::onFrame() {
    // The key that ends typing does nothing else.
    if (const bool typed = std::exchange(typing_, isTyping()); typed || typing_)
        return;
    const Input &input = Input::current();
    if (input.wentDown(KeyCode::Escape))
        return goBack();
    const KeyCode key = pressedKey(input);
    if (key == KeyCode::None)
        return;
    if (UI_Config::IsTV)
        return InputHandle(key);
    UI_Config::IsTV = true; // the first key only shows where the focus is
    UI_Mouse::Share->Refesh();
    if (current_)
        current_->InputHandle(KeyCode::LeftArrow, UI_Mouse::cursor());
}

void SpecimenRoot::InputHandle(KeyCode key) {
    if (PopupList *list = PopupList::opened())
        choose(*list, key);
    else if (DialogBox *box = openBox())
        box->InputHandle(key, UI_Mouse::cursor());
    else if (!isWaiting() && !switching_ && current_)
        current_->InputHandle(key, UI_Mouse::cursor());
}

void SpecimenRoot::choose(PopupList &list, KeyCode key) {
    const int by = key == KeyCode::UpArrow ? -1 : key == KeyCode::DownArrow ? 1 : 0;
    if (key == KeyCode::KeypadEnter)
        list.entryObject(list.highlighted())->press(true);
    else if (list.entryObject(list.highlighted() + by))
        list.highlight(list.highlighted() + by);
}
