#include "tests/specimen/specimen_root.h"

#include "engine/scene/scene_loader.h"
#include "engine/scene/world.h"
#include "foundation/ui/ui_control.h"

SCENE_CLASS(SpecimenRoot)
SCENE_CLASS(SpecimenLogo)

namespace {

constexpr double kLogoSeconds = 1.2;

} // namespace

Task SpecimenLogo::show() {
    co_await seconds(kLogoSeconds);
    World::current().system<SceneLoader>()->loadWithFade("Specimen_Door", 0.4f, 0.4f);
}

void SpecimenRoot::onStart() {
    constexpr std::string_view kButtonPrefix = "To_";
    for (Button *button : object().componentsBelow<Button>(true))
        if (button->name().starts_with(kButtonPrefix))
            button->clicked = Callback([window = button->name().substr(kButtonPrefix.size())] { UI_Control::open(window); });
    setUp();
    for (const Ref<UI_Control> &window : windows())
        window->object().setActive(false);
    goHome();
}

bool SpecimenRoot::stepBack(UI_Control *control) {
    const bool isHome = control == windows().front().get();
    if (!isHome)
        goHome();
    return !isHome;
}
