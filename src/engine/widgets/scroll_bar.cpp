#include "engine/widgets/scroll_bar.h"

#include "engine/platform/input.h"
#include "engine/scene/scene_file.h"
#include "engine/widgets/widget_system.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(ProgressBar, foreground)
SCENE_PROPERTY(ProgressBar, value, &ProgressBar::value, &ProgressBar::setValue)
SCENE_FIELDS(Slider, steps)
SCENE_OPTIONAL(Slider, thumb)
SCENE_FIELDS(ScrollBar, bar, vertical)
SCENE_ELEMENT("progress", "Sprite", "ProgressBar")
SCENE_ELEMENT("slider", "Sprite", "BoxCollider", "Slider")
SCENE_ELEMENT("scrollbar", "Sprite", "ScrollBar")

void ProgressBar::setValue(float value) {
    value = std::clamp(value, 0.0f, 1.0f);
    if (value == value_)
        return;
    value_ = value;
    show();
    changed();
}

void ProgressBar::show() {
    if (foreground)
        foreground->setFillAmount(value_);
}

void Slider::setValue(float value) {
    if (steps > 1)
        value = std::round(value * static_cast<float>(steps - 1)) / static_cast<float>(steps - 1);
    ProgressBar::setValue(value);
}

void Slider::show() {
    ProgressBar::show();
    if (const Widget *track = component<Widget>(); track && thumb)
        thumb->setLocalPosition({glm::mix(track->low().x, track->high().x, value_), thumb->localPosition().y, 0});
}

void Slider::takePointer() {
    const WidgetSystem *system = WidgetSystem::current();
    const Widget *track = component<Widget>();
    if (!system || !track || track->width() <= 0)
        return;
    const Input &input = Input::current();
    const Vec2 place = system->toCanvas(input.touches().empty() ? input.mouse() : input.touches().front().position);
    const Vec2 local = Vec2(glm::inverse(object().worldMatrix()) * Vec4(place, 0, 1));
    setValue((local.x - track->low().x) / track->width());
}

void Slider::onPress(bool down) {
    if (down)
        takePointer();
}

void Slider::onDrag(Vec2) {
    takePointer();
}

void ScrollBar::show(float value, float length) {
    const Widget *track = component<Widget>();
    if (!track || !bar)
        return;
    bar->object().setActive(length < 1);
    const float room = vertical ? track->height() : track->width(), size = std::max(room * length, 40.0f);
    vertical ? bar->setHeight(size) : bar->setWidth(size);
    const float at = (room - size) * (value - 0.5f);
    bar->object().setLocalPosition(vertical ? Vec3(0, -at, 0) : Vec3(at, 0, 0));
}
