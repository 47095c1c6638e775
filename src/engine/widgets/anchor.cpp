#include "engine/widgets/anchor.h"

#include "engine/widgets/panel.h"
#include "engine/widgets/widget.h"

SCENE_FIELDS(Anchor, side, from, stretch)

void Anchor::place(Vec2 canvas) {
    const Vec3 now = object().localPosition();
    const Vec2 at = canvas / 2.0f * side + (stretch ? Vec2(0) : from);
    object().setLocalPosition({at.x, at.y, now.z});
    if (!stretch)
        return;
    if (Widget *widget = component<Widget>())
        widget->setSize(canvas - from * 2.0f);
    if (Panel *panel = component<Panel>())
        panel->setViewSize(canvas - from * 2.0f);
}
