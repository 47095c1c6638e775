#include "engine/widgets/anchor.h"

#include "engine/widgets/panel.h"
#include "engine/widgets/widget.h"
#include "engine/widgets/widget_system.h"

SCENE_FIELDS(Anchor, side, from, safe, stretch)

void Anchor::onEnable() {
    Listed::onEnable();
    if (const WidgetSystem *system = WidgetSystem::current())
        place(system->canvasSize());
}

void Anchor::place(Vec2 canvas) {
    const SceneObject *parent = object().parent();
    Widget *around = parent ? parent->component<Widget>() : nullptr;
    if (around)
        around->fitSize();
    const Vec2 screen = stretch ? canvas : WidgetSystem::pictureIn(canvas);
    const Vec2 room = around ? around->size() : screen, middle = around ? (around->low() + around->high()) / 2.0f : Vec2(0);
    if (stretch) {
        if (Widget *widget = component<Widget>())
            widget->setSize(room - from * 2.0f);
        if (Panel *panel = component<Panel>())
            panel->setViewSize(room - from * 2.0f);
        return;
    }
    const float part = around || !safe ? 0.5f : 0.5f - kMargin;
    object().setLocalPosition(Vec3(middle + room * part * side + from, object().localPosition().z));
}
