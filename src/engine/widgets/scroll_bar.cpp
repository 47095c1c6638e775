#include "engine/widgets/scroll_bar.h"

#include "engine/scene/scene_file.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/widget_system.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(ProgressBar, foreground)
SCENE_PROPERTY(ProgressBar, value, &ProgressBar::value, &ProgressBar::setValue)
SCENE_FIELDS(Slider, steps)
SCENE_OPTIONAL(Slider, thumb)
SCENE_FIELDS(ScrollBar, bar, vertical, shift)
SCENE_ELEMENT("progress", "Sprite", "ProgressBar")
SCENE_ELEMENT("slider", "Sprite", "BoxCollider", "Slider")
SCENE_ELEMENT("scrollbar", "Sprite", "BoxCollider", "ScrollBar")

namespace {

constexpr float kShortest = 48; // a scroll bar that a finger still finds

// How far along a widget the pointer is.
float partOf(const Widget &track, bool vertical) {
    const WidgetSystem *system = WidgetSystem::current();
    const float length = vertical ? track.height() : track.width();
    if (!system || length <= 0)
        return 0;
    const Vec2 place = Vec2(glm::inverse(track.object().worldMatrix()) * Vec4(system->pointerPlace(), 0, 1)) - track.low();
    return std::clamp((vertical ? place.y : place.x) / length, 0.0f, 1.0f);
}

} // namespace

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
    if (const Widget *track = component<Widget>())
        setValue(partOf(*track, false));
}

void Slider::onPress(bool down) {
    if (down)
        takePointer();
}

void Slider::onDrag(Vec2) {
    takePointer();
}

void ScrollBar::show(ScrollView &view, float value, float length) {
    view_ = &view;
    const Vec2 moved = view.panel()->clipOffset() - shift;
    shift += moved;
    object().setLocalPosition(object().localPosition() + Vec3(moved, 0));
    Widget *track = component<Widget>();
    if (!track || !bar)
        return;
    const bool isNeeded = length < 1;
    track->setAlpha(isNeeded ? 1 : 0);
    bar->object().setActive(isNeeded);
    const float room = vertical ? track->height() : track->width(), size = std::min(room, std::max(room * length, kShortest));
    vertical ? bar->setHeight(size) : bar->setWidth(size);
    const float at = (room - size) * (value - 0.5f);
    bar->object().setLocalPosition(vertical ? Vec3(0, -at, 0) : Vec3(at, 0, 0));
}

// The bar's middle goes to the pointer.
void ScrollBar::onDrag(Vec2) {
    const Widget *track = component<Widget>();
    if (!track || !view_ || !bar || !bar->object().active())
        return;
    const float all = vertical ? track->height() : track->width(), size = vertical ? bar->height() : bar->width();
    const float part = vertical ? 1 - partOf(*track, true) : partOf(*track, false);
    const float amount = all > size ? std::clamp((part * all - size / 2) / (all - size), 0.0f, 1.0f) : 0;
    const Vec2 now = view_->dragAmount();
    view_->setDragAmount(vertical ? Vec2(now.x, amount) : Vec2(amount, now.y));
}

void ScrollBar::onPress(bool down) {
    if (down)
        onDrag(Vec2(0));
}
