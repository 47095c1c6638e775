#include "engine/widgets/toggle.h"

#include "engine/scene/scene_file.h"
#include "engine/widgets/button.h"
#include "engine/widgets/panel.h"

SCENE_FIELDS(Toggle, mark, group)
SCENE_PROPERTY(Toggle, value, &Toggle::value, &Toggle::setValue)
SCENE_ELEMENT("toggle", "Sprite", "BoxCollider", "Button", "Toggle")

namespace {

const SceneObject &panelAround(const SceneObject &object) {
    return object.component<Panel>() || !object.parent() ? object : panelAround(*object.parent());
}

} // namespace

void Toggle::onClick() {
    if (const Button *button = component<Button>(); !button || button->interactable())
        setValue(group > 0 || !value_);
}

void Toggle::setValue(bool value) {
    if (value == value_)
        return;
    value_ = value;
    show();
    if (value && group > 0)
        for (Toggle *other : panelAround(object()).componentsBelow<Toggle>(true))
            if (other != this && other->alive() && other->group == group)
                other->setValue(false);
    if (alive()) // the others' listeners may have ended the window
        changed();
}

void Toggle::show() {
    if (mark)
        mark->object().setActive(value_);
}
