#include "engine/widgets/scroll_view.h"

#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/widget.h"

#include <algorithm>
#include <cmath>

SCENE_FIELDS(ScrollView, axis, restrictWithinPanel, momentum, padding)
SCENE_OPTIONAL(ScrollView, verticalBar, horizontalBar)
SCENE_OPTIONAL(ScrollArea, view)
SCENE_ELEMENT("scroll", "Panel", "ScrollView")

namespace {

constexpr float kNear = 0.5f;          // units that are as good as none
constexpr float kSlowest = 12;         // units a second; below that it rests
constexpr float kNoticed = 100;       // a touch on a slower list is meant for what lies under it
constexpr float kFriction = 2.5f;      // part of the speed lost in a second
constexpr float kForget = 55;          // how quickly the finger's earlier speed counts no more
constexpr float kPull = 14;            // how quickly content comes back to its ends, and follows the wheel
constexpr float kBeyond = 0.4f;        // of the finger's way, past the ends

// How far a window has gone over its content, from 0 to 1 along each axis.
Vec2 amountOf(const Box &content, const Panel &window) {
    const Vec2 hidden = content.size() - window.viewSize();
    return {hidden.x > 0 ? std::clamp((window.clipLow().x - content.low.x) / hidden.x, 0.0f, 1.0f) : 0,
            hidden.y > 0 ? std::clamp((content.high.y - window.clipHigh().y) / hidden.y, 0.0f, 1.0f) : 0};
}

} // namespace

void ScrollView::onCreate() {
    panel()->setClips(true);
    panel()->clipMoved.add({this, &ScrollView::updateScrollBars});
    // Gaps between the rows belong to the list too.
    if (!component<BoxCollider>())
        object().add<BoxCollider>();
}

ScrollView *ScrollView::above(const SceneObject &object) {
    for (const SceneObject *at = &object; at; at = at->parent()) {
        if (ScrollView *view = at->component<ScrollView>(); view && view->isActiveAndEnabled())
            return view;
        if (const ScrollArea *area = at->component<ScrollArea>(); area && area->view && area->view->isActiveAndEnabled())
            return area->view;
    }
    return nullptr;
}

ScrollView *ScrollView::outer() const {
    return object().parent() ? above(*object().parent()) : nullptr;
}

Vec2 ScrollView::alongAxis(Vec2 movement) const {
    return {axis == Axis::Vertical ? 0 : movement.x, axis == Axis::Horizontal ? 0 : movement.y};
}

std::optional<Box> ScrollView::bounds() const {
    std::optional<Box> all = boxAround(object(), false);
    if (all)
        all = Box{all->low - padding, all->high + padding};
    return all;
}

bool ScrollView::canScroll() const {
    const auto content = bounds();
    const Panel *window = panel();
    if (!content || !window)
        return false;
    const Vec2 hidden = alongAxis(content->high - content->low - window->viewSize());
    return hidden.x > kNear || hidden.y > kNear || !restrictWithinPanel;
}

Vec2 ScrollView::correction() const {
    const auto content = bounds();
    const Panel *window = panel();
    if (!content || !window)
        return Vec2(0);
    // Gaps between content and window: positive ones are empty space.
    const auto fit = [](float lowGap, float highGap, bool startsHigh) {
        if (lowGap + highGap >= 0)
            return startsHigh ? highGap : -lowGap;
        return highGap > 0 ? highGap : lowGap > 0 ? -lowGap : 0.0f;
    };
    const Vec2 low = content->low - window->clipLow(), high = window->clipHigh() - content->high;
    const Vec2 move = alongAxis({fit(low.x, high.x, false), fit(low.y, high.y, true)});
    return glm::length(move) < 0.01f ? Vec2(0) : move;
}

void ScrollView::moveBy(Vec2 movement) {
    Panel *window = panel();
    if (!window || movement == Vec2(0))
        return;
    object().setLocalPosition(object().localPosition() + Vec3(movement * Vec2(object().localScale()), 0));
    window->setClipOffset(window->clipOffset() - movement);
}

bool ScrollView::restrict(bool instant) {
    const Vec2 move = correction();
    if (move == Vec2(0))
        return false;
    if (instant) {
        stop();
        moveBy(move);
    } else {
        pullingBack_ = true;
    }
    return true;
}

Vec2 ScrollView::dragAmount() const {
    const auto content = bounds();
    return content && panel() ? amountOf(*content, *panel()) : Vec2(0);
}

void ScrollView::setDragAmount(Vec2 amount) {
    const auto content = bounds();
    const Panel *window = panel();
    if (!content || !window)
        return;
    stop();
    const Vec2 hidden = glm::max(content->high - content->low - window->viewSize(), Vec2(0));
    moveBy(alongAxis({window->clipLow().x - (content->low.x + hidden.x * amount.x),
                      window->clipHigh().y - (content->high.y - hidden.y * amount.y)}));
}

void ScrollView::updateScrollBars() {
    if (!verticalBar && !horizontalBar)
        return;
    const Panel *window = panel();
    if (!window)
        return;
    const Box content = bounds().value_or(Box{});
    const Vec2 amount = amountOf(content, *window), length = content.size();
    const auto show = [this](ScrollBar *bar, float value, float view, float all) {
        if (bar)
            bar->show(*this, value, all > view + kNear ? view / all : 1);
    };
    show(verticalBar, amount.y, window->viewSize().y, length.y);
    show(horizontalBar, amount.x, window->viewSize().x, length.x);
}

// --- By finger and wheel.

bool ScrollView::stop() {
    const bool moved = glm::length(speed_ + byWheel_ * kPull) > kNoticed || pullingBack_;
    speed_ = frameDrag_ = byWheel_ = Vec2(0);
    pullingBack_ = false;
    return moved;
}

void ScrollView::beginDrag(Vec2 before) {
    stop();
    dragged_ = true;
    drag(before);
    frameDrag_ = Vec2(0);
}

void ScrollView::drag(Vec2 movement) {
    if (!dragged_)
        return;
    const Vec2 scale = Vec2(object().worldScale());
    movement = alongAxis(scale.x > 0 && scale.y > 0 ? movement / scale : movement);
    if (restrictWithinPanel && glm::length(correction()) > kNear)
        movement *= kBeyond;
    frameDrag_ += movement;
    moveBy(movement);
}

// With long frames a flick is over before any has measured it.
void ScrollView::endDrag() {
    if (const Vec2 last = frameSpeed(); glm::length(last) > glm::length(speed_))
        speed_ = last;
    dragged_ = false;
    if (!momentum || glm::length(speed_) < kSlowest)
        speed_ = Vec2(0);
    if (restrictWithinPanel)
        restrict(false);
}

void ScrollView::wheel(float steps) {
    if (!canScroll() || dragged_)
        return;
    speed_ = Vec2(0);
    byWheel_ += alongAxis(Vec2(steps, -steps) * wheelStep);
}

// What a finger did during a stall is told in the frames after it.
Vec2 ScrollView::frameSpeed() {
    const float passed = std::max(static_cast<float>(World::current().time().realFrameSeconds), frameBefore_);
    return passed > 0 ? std::exchange(frameDrag_, Vec2(0)) / passed : Vec2(0);
}

void ScrollView::onFrame() {
    const auto passed = static_cast<float>(World::current().time().realFrameSeconds);
    if (dragged_)
        speed_ = glm::mix(frameSpeed(), speed_, std::exp(-kForget * passed));
    else if (isDragging())
        glide(std::min(passed, 0.1f)); // after a stall it goes on where the player last saw it
    frameBefore_ = passed;
}

void ScrollView::glide(float passed) {
    if (pullingBack_) {
        const Vec2 move = correction();
        pullingBack_ = glm::length(move) >= 1;
        moveBy(pullingBack_ ? move * std::min(1.0f, passed * kPull) : move);
        speed_ = Vec2(0);
        return;
    }
    if (byWheel_ != Vec2(0)) {
        const Vec2 move = glm::length(byWheel_) < 1 ? byWheel_ : byWheel_ * std::min(1.0f, passed * kPull);
        byWheel_ -= move;
        moveBy(move);
        if (restrictWithinPanel)
            restrict(true);
        return;
    }
    moveBy(speed_ * passed);
    speed_ *= std::exp(-kFriction * passed);
    if (glm::length(speed_) < kSlowest)
        speed_ = Vec2(0);
    if (restrictWithinPanel && glm::length(correction()) > kNear)
        pullingBack_ = true;
}

void ScrollView::arrange() {
    if (restrictWithinPanel && !dragged_)
        restrict(true);
    updateScrollBars();
}

void ScrollView::onDisable() {
    dragged_ = false;
    stop();
    ChildLayout::onDisable();
}
