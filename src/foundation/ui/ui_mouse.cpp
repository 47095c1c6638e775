#include "foundation/ui/ui_mouse.h"

#include "engine/widgets/widget_system.h"
#include "foundation/ui/message_boxes.h"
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

bool UI_Mouse::appears() {
    if (std::exchange(UI_Config::IsTV, true))
        return false;
    if (const ButtonBox *box = openBox(); box && !box->stands())
        return false; // the pointer comes with the box, and what was pressed before counts there
    if (Share)
        Share->Refesh();
    return true;
}

void UI_Mouse::onFrame() {
    WidgetSystem *widgets = WidgetSystem::current();
    SceneObject *under = widgets && mouse && mouse->active() ? widgets->objectAt(Vec2(mouse->position())) : nullptr;
    const Ref<SceneObject> left = std::exchange(hovered_, widgets ? widgets->hovered() : nullptr);
    const bool wentOut = left && left == lit_ && hovered_ != left; // the mouse took the light along
    if (lit_ == under && !wentOut)
        return;
    if (lit_)
        lit_->hover(false);
    lit_ = under;
    if (lit_)
        lit_->hover(true);
}
