#include "engine/widgets/widget_tweens.h"

#include "engine/widgets/panel.h"
#include "engine/widgets/widget.h"

SCENE_FIELDS(TweenAlpha, from, to)

void TweenAlpha::apply(float amount) {
    const float alpha = from + (to - from) * amount;
    if (Panel *panel = component<Panel>())
        panel->setAlpha(alpha);
    else if (Widget *widget = component<Widget>())
        widget->setAlpha(alpha);
}
