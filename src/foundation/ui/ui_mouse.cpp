#include "foundation/ui/ui_mouse.h"

#include "foundation/ui/ui_config.h"

SCENE_FIELDS(UI_Mouse, mouse)

SharedInstance<UI_Mouse> UI_Mouse::Share{"UI_Mouse"};

void UI_Mouse::onCreate() {
    if (Share.registerFirst(*this))
        Refesh();
}

void UI_Mouse::Refesh() {
    if (mouse)
        mouse->setActive(UI_Config::IsTV);
}
