#include "tests/specimen/specimen_root.h"

#include "engine/scene/scenes.h"
#include "engine/scene/world.h"
#include "foundation/ui/ui_control.h"

SCENE_CLASS(SpecimenRoot)
SCENE_CLASS(SpecimenLogo)

namespace {

constexpr double kLogoSeconds = 1.2;

} // namespace

Task SpecimenLogo::show() {
    co_await seconds(kLogoSeconds);
    World::current().system<Scenes>()->loadBehindFade("Specimen_Door", 0.4f, 0.4f);
}

void SpecimenRoot::onStart() {
    const std::vector<Button *> buttons = object().componentsBelow<Button>(true);
    for (UI_Control *window : object().componentsBelow<UI_Control>(true)) {
        for (Button *button : buttons)
            if (button->name() == "To_" + window->name())
                window->ButtonLinked = button;
        windows_.push_back(window);
    }
    setUp(windows_);
    for (const Ref<UI_Control> &window : windows_)
        window->object().setActive(false);
    for (Button *button : buttons)
        if (button->name() == "BackButton")
            button->clicked = Callback(this, &SpecimenRoot::goHome);
    goHome();
}

bool SpecimenRoot::stepBack(UI_Control *control) {
    const bool away = control != windows_.front().get();
    if (away)
        goHome();
    return away;
}
