#include "engine/widgets/scroll_view.h"

#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/widget.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(ScrollView, axis, restrictWithinPanel, momentum)
SCENE_OPTIONAL(ScrollView, verticalBar, horizontalBar)
SCENE_ELEMENT("scroll", "Panel", "ScrollView")

ScrollView *ScrollView::above(const SceneObject &object) {
    for (const SceneObject *at = &object; at; at = at->parent())
        if (ScrollView *view = at->component<ScrollView>(); view && view->isActiveAndEnabled())
            return view;
    return nullptr;
}

Vec2 ScrollView::alongAxis(Vec2 movement) const {
    return {axis == Axis::Vertical ? 0 : movement.x, axis == Axis::Horizontal ? 0 : movement.y};
}

std::optional<std::pair<Vec2, Vec2>> ScrollView::bounds() const {
    const Mat4 toPanel = glm::inverse(object().worldMatrix());
    std::optional<std::pair<Vec2, Vec2>> all;
    for (const Widget *widget : Widget::enabledOnes()) {
        if (&widget->object() == &object() || !widget->object().isBelow(object()))
            continue;
        const Mat4 local = toPanel * widget->object().worldMatrix();
        for (const Vec2 corner : {widget->low(), widget->high(), Vec2(widget->low().x, widget->high().y), Vec2(widget->high().x, widget->low().y)}) {
            const Vec2 place = Vec2(local * Vec4(corner, 0, 1));
            all = all ? std::pair(glm::min(all->first, place), glm::max(all->second, place)) : std::pair(place, place);
        }
    }
    return all;
}

Vec2 ScrollView::correction() const {
    const auto content = bounds();
    const Panel *window = panel();
    if (!content || !window)
        return Vec2(0);
    const Vec2 low = window->clipLow(), high = window->clipHigh();
    Vec2 move(0);
    const auto fit = [](float lowGap, float highGap, bool startsAtHigh) {
        // Gaps between content and window: positive ones are empty space.
        if (lowGap + highGap >= 0)
            return startsAtHigh ? highGap : -lowGap;
        return highGap > 0 ? highGap : lowGap > 0 ? -lowGap : 0.0f;
    };
    move.x = fit(content->first.x - low.x, high.x - content->second.x, false);
    move.y = fit(content->first.y - low.y, high.y - content->second.y, true);
    return alongAxis(move);
}

void ScrollView::moveBy(Vec2 movement) {
    Panel *window = panel();
    if (!window || movement == Vec2(0))
        return;
    object().setLocalPosition(object().localPosition() + Vec3(movement, 0));
    window->setClipOffset(window->clipOffset() - movement);
}

bool ScrollView::restrict(bool instant) {
    const Vec2 move = correction();
    if (std::abs(move.x) < 0.1f && std::abs(move.y) < 0.1f)
        return false;
    if (instant) {
        stop();
        pullingBack_ = false;
        moveBy(move);
    } else {
        pullingBack_ = true;
    }
    return true;
}

Vec2 ScrollView::dragAmount() const {
    const auto content = bounds();
    const Panel *window = panel();
    if (!content || !window)
        return Vec2(0);
    const Vec2 hidden = content->second - content->first - window->viewSize();
    return {hidden.x > 0 ? std::clamp((window->clipLow().x - content->first.x) / hidden.x, 0.0f, 1.0f) : 0,
            hidden.y > 0 ? std::clamp((content->second.y - window->clipHigh().y) / hidden.y, 0.0f, 1.0f) : 0};
}

void ScrollView::setDragAmount(Vec2 amount) {
    const auto content = bounds();
    const Panel *window = panel();
    if (!content || !window)
        return;
    stop();
    const Vec2 hidden = glm::max(content->second - content->first - window->viewSize(), Vec2(0));
    moveBy(alongAxis({window->clipLow().x - (content->first.x + hidden.x * amount.x),
                      window->clipHigh().y - (content->second.y - hidden.y * amount.y)}));
    updateScrollBars();
}

void ScrollView::updateScrollBars() {
    const auto content = bounds();
    const Panel *window = panel();
    if (!window || (!verticalBar && !horizontalBar))
        return;
    const Vec2 amount = dragAmount(), length = content ? content->second - content->first : Vec2(0);
    const auto show = [](ScrollBar *bar, float value, float view, float all) {
        if (bar)
            bar->show(value, all > view ? view / all : 1);
    };
    show(verticalBar, amount.y, window->viewSize().y, length.y);
    show(horizontalBar, amount.x, window->viewSize().x, length.x);
}

void ScrollView::press() {
    pressed_ = true;
    dragged_ = pullingBack_ = false;
    stop();
}

void ScrollView::drag(Vec2 movement) {
    if (!bounds())
        return;
    dragged_ = true;
    movement = alongAxis(movement);
    // Beyond its ends the content follows the finger more slowly.
    if (restrictWithinPanel && glm::length(correction()) > 0.5f)
        movement *= 0.4f;
    frameDrag_ += movement;
    moveBy(movement);
}

void ScrollView::release() {
    pressed_ = false;
    if (restrictWithinPanel)
        restrict(false);
}

void ScrollView::wheel(float steps) {
    if (!bounds())
        return;
    speed_ += alongAxis(Vec2(steps, -steps) * 900.0f);
}

void ScrollView::onFrame() {
    const float passed = std::min(static_cast<float>(World::current().time().realFrameSeconds), 0.1f);
    if (passed <= 0)
        return;
    if (pressed_) {
        speed_ = momentum ? glm::mix(speed_, frameDrag_ / passed, 0.6f) : Vec2(0);
        frameDrag_ = Vec2(0);
    } else if (pullingBack_) {
        const Vec2 move = correction();
        const bool near = glm::length(move) < 1;
        moveBy(near ? move : move * std::min(1.0f, passed * 14));
        pullingBack_ = !near;
        speed_ = Vec2(0);
    } else if (glm::length(speed_) > 8) {
        moveBy(speed_ * passed);
        speed_ *= std::exp(-4.5f * passed);
        if (restrictWithinPanel && glm::length(correction()) > 0.5f)
            pullingBack_ = true;
    } else {
        return;
    }
    updateScrollBars();
}

void ScrollView::onEnable() {
    if (restrictWithinPanel)
        restrict(true);
    updateScrollBars();
}

void ScrollView::onDisable() {
    pressed_ = dragged_ = pullingBack_ = false;
    stop();
}
