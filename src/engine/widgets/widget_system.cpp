#include "engine/widgets/widget_system.h"

#include "engine/scene/scene_file.h"
#include "engine/widgets/anchor.h"
#include "engine/widgets/scroll_view.h"

#include <algorithm>
#include <cmath>
#include <tuple>

SCENE_FIELDS(BoxCollider, size, centre)
SCENE_ELEMENT("touch", "BoxCollider")

namespace {

WidgetSystem *newest = nullptr;

std::vector<std::uint32_t> treePath(const SceneObject &object) {
    std::vector<std::uint32_t> path;
    for (const SceneObject *at = &object; at; at = at->parent())
        path.push_back(static_cast<std::uint32_t>(at->siblingIndex()));
    std::reverse(path.begin(), path.end());
    return path;
}

constexpr long long kMouse = -1;
// How far a pointer may stray, in units, before a press is a drag.
constexpr float kMouseSlack = 10, kTouchSlack = 24;

} // namespace

Vec2 BoxCollider::low() const {
    if (size != Vec2(0))
        return centre - size / 2.0f;
    const Widget *widget = component<Widget>();
    return widget ? widget->low() : Vec2(0);
}

Vec2 BoxCollider::high() const {
    if (size != Vec2(0))
        return centre + size / 2.0f;
    const Widget *widget = component<Widget>();
    return widget ? widget->high() : Vec2(0);
}

WidgetSystem::WidgetSystem(World &world) : world_(world) {
    newest = this;
}

WidgetSystem::~WidgetSystem() {
    if (newest == this)
        newest = nullptr;
}

WidgetSystem *WidgetSystem::current() {
    return newest;
}

// --- The canvas.

float WidgetSystem::density() const {
    return static_cast<float>(Input::current().screenHeight()) / kCanvasHeight;
}

Vec2 WidgetSystem::canvasSize() const {
    return {static_cast<float>(Input::current().screenWidth()) / density(), kCanvasHeight};
}

Vec2 WidgetSystem::toCanvas(Vec2 pixels) const {
    return pixels / density() - canvasSize() / 2.0f;
}

Vec2 WidgetSystem::toPixels(Vec2 place) const {
    return (place + canvasSize() / 2.0f) * density();
}

// --- Order: sorted anew only when the tree or a depth has changed.

int WidgetSystem::panelIndex(Panel *panel) {
    if (!panel)
        return -1;
    for (std::size_t i = 0; i < panels_.size(); ++i)
        if (panels_[i].panel == panel)
            return static_cast<int>(i);
    const int above = panelIndex(panel->above());
    panels_.push_back({panel, above, 1, {}, 0});
    return static_cast<int>(panels_.size()) - 1;
}

// Panels are drawn by layer, order, depth and place in the tree.
void WidgetSystem::rankPanels() {
    std::vector<std::pair<std::tuple<int, int, int, TreePath>, PanelState *>> order;
    for (PanelState &state : panels_)
        order.push_back({{state.panel->sortingLayer(), state.panel->sortingOrder(), state.panel->depth(), treePath(state.panel->object())}, &state});
    std::sort(order.begin(), order.end());
    for (std::size_t i = 0; i < order.size(); ++i)
        order[i].second->rank = static_cast<int>(i) + 1;
}

void WidgetSystem::refreshOrder() {
    const std::uint32_t version = Widget::listVersion() + world_.treeVersion();
    if (version == orderVersion_)
        return;
    orderVersion_ = version;
    panels_.clear();
    drawn_.clear();
    for (Widget *widget : Widget::enabledOnes()) {
        widget->panel_ = widget->panel();
        widget->above_ = nullptr;
        const SceneObject *const top = widget->panel_ ? widget->panel_->object().parent() : nullptr;
        for (SceneObject *object = widget->object().parent(); object && object != top && !widget->above_; object = object->parent())
            widget->above_ = object->component<Widget>();
        drawn_.push_back({widget, panelIndex(widget->panel_), treePath(widget->object())});
    }
    rankPanels();
    const auto rank = [this](const Drawn &drawn) {
        return std::pair(drawn.panel < 0 ? 0 : panels_[static_cast<std::size_t>(drawn.panel)].rank, drawn.widget->depth_);
    };
    std::sort(drawn_.begin(), drawn_.end(), [&](const Drawn &a, const Drawn &b) {
        return rank(a) != rank(b) ? rank(a) < rank(b) : a.path < b.path;
    });
    for (std::size_t i = 0; i < drawn_.size(); ++i)
        drawn_[i].widget->order_ = static_cast<int>(i);
}

// --- Layout and drawing.

void WidgetSystem::layout() {
    for (Anchor *anchor : Anchor::enabledOnes())
        anchor->place(canvasSize());
}

void WidgetSystem::updatePanels() {
    for (PanelState &state : panels_) { // a panel always stands behind the one above it
        const PanelState *above = state.above < 0 ? nullptr : &panels_[static_cast<std::size_t>(state.above)];
        state.alpha = state.panel->alpha() * (above ? above->alpha : 1);
        state.clip = above ? above->clip : Clip{};
        if (!state.panel->clips())
            continue;
        const Mat4 &world = state.panel->object().worldMatrix();
        const Vec2 a = Vec2(world * Vec4(state.panel->clipLow(), 0, 1)), b = Vec2(world * Vec4(state.panel->clipHigh(), 0, 1));
        state.clip.low = glm::max(state.clip.low, glm::min(a, b));
        state.clip.high = glm::min(state.clip.high, glm::max(a, b));
    }
}

void WidgetSystem::draw() {
    refreshOrder();
    updatePanels();
    list_.clear();
    for (const Drawn &drawn : drawn_)
        drawWidget(*drawn.widget, drawn.panel < 0 ? nullptr : &panels_[static_cast<std::size_t>(drawn.panel)]);
    if (const float covered = cover ? cover() : 0; covered > 0) {
        const Vec2 size = canvasSize() * density();
        const std::uint32_t black = Color{0, 0, 0, covered}.packed();
        list_.addQuad(nullptr, {Vec2(0), Vec2(size.x, 0), size, Vec2(0, size.y)}, {}, {black, black, black, black});
    }
    Renderer::current().drawFlat(list_);
}

void WidgetSystem::drawWidget(Widget &widget, const PanelState *panel) {
    float alpha = widget.color_.a;
    for (const Widget *above = widget.above_; above; above = above->above_)
        alpha *= above->color_.a;
    alpha *= panel ? panel->alpha : 1;
    if (alpha <= 0.002f)
        return;
    static const Clip everything;
    const Clip &clip = panel ? panel->clip : everything;
    const Mat4 &world = widget.object().worldMatrix();
    const Vec2 origin = Vec2(world[3]), right = Vec2(world[0]), up = Vec2(world[1]);
    Vec2 snap(0);
    const float unit = density();
    if (widget.onWholePixels() && right.y == 0 && up.x == 0) {
        const Vec2 pixels = toPixels(origin + widget.low() * Vec2(right.x, up.y));
        snap = (Vec2(std::round(pixels.x), std::round(pixels.y)) - pixels) / unit;
    }
    for (const WidgetQuad &quad : widget.quads()) {
        std::array<Vec2, 4> corners;
        for (std::size_t i = 0; i < 4; ++i)
            corners[i] = origin + right * quad.corners[i].x + up * quad.corners[i].y + snap;
        addClipped(quad, corners, quad.color.withAlpha(quad.color.a * alpha).packed(), clip);
    }
}

void WidgetSystem::addClipped(const WidgetQuad &quad, std::array<Vec2, 4> corners, std::uint32_t color, const Clip &clip) {
    const Vec2 low = glm::min(glm::min(corners[0], corners[1]), glm::min(corners[2], corners[3]));
    const Vec2 high = glm::max(glm::max(corners[0], corners[1]), glm::max(corners[2], corners[3]));
    const Vec2 half = canvasSize() / 2.0f;
    if (!clip.overlaps(low, high) || !Clip{-half, half}.overlaps(low, high))
        return;
    std::array<Vec2, 4> uvs = quad.uvs;
    const bool upright = corners[0].y == corners[1].y && corners[1].x == corners[2].x && corners[0].x < corners[1].x;
    if (upright && (!clip.contains(low) || !clip.contains(high))) {
        // Cut at the clip's edges; the texture's part shrinks along.
        const Vec2 cutLow = glm::max(low, clip.low), cutHigh = glm::min(high, clip.high);
        const Vec2 from = (cutLow - low) / (high - low), to = (cutHigh - low) / (high - low);
        const auto uvAt = [&](float x, float y) { // y from the bottom
            const Vec2 top = glm::mix(quad.uvs[0], quad.uvs[1], x), bottom = glm::mix(quad.uvs[3], quad.uvs[2], x);
            return glm::mix(bottom, top, y);
        };
        corners = {Vec2(cutLow.x, cutHigh.y), cutHigh, Vec2(cutHigh.x, cutLow.y), cutLow};
        uvs = {uvAt(from.x, to.y), uvAt(to.x, to.y), uvAt(to.x, from.y), uvAt(from.x, from.y)};
    }
    const float unit = density();
    for (Vec2 &corner : corners)
        corner = Vec2(corner.x + half.x, half.y - corner.y) * unit;
    list_.addQuad(quad.texture, corners, uvs, {color, color, color, color});
}

// --- Touches.

WidgetSystem::Clip WidgetSystem::clipOf(const SceneObject &object) const {
    Clip clip;
    for (const SceneObject *at = &object; at; at = at->parent())
        if (const Panel *panel = at->component<Panel>(); panel && panel->clips()) {
            const Vec2 a = Vec2(at->worldMatrix() * Vec4(panel->clipLow(), 0, 1)), b = Vec2(at->worldMatrix() * Vec4(panel->clipHigh(), 0, 1));
            clip.low = glm::max(clip.low, glm::min(a, b));
            clip.high = glm::min(clip.high, glm::max(a, b));
        }
    return clip;
}

SceneObject *WidgetSystem::objectAt(Vec2 place) const {
    SceneObject *best = nullptr;
    int bestOrder = -1;
    for (const BoxCollider *collider : BoxCollider::enabledOnes()) {
        SceneObject &object = collider->object();
        const Vec2 local = Vec2(glm::inverse(object.worldMatrix()) * Vec4(place, 0, 1));
        const Vec2 low = collider->low(), high = collider->high();
        if (local.x < low.x || local.y < low.y || local.x > high.x || local.y > high.y || !clipOf(object).contains(place))
            continue;
        // It stands where its own widget is drawn, or else its lowest one.
        int order = 0;
        if (const Widget *own = object.component<Widget>()) {
            order = own->order_;
        } else if (const auto below = object.componentsBelow<Widget>(); !below.empty()) {
            order = (*std::min_element(below.begin(), below.end(), [](auto *a, auto *b) { return a->order_ < b->order_; }))->order_;
        }
        if (order >= bestOrder) {
            best = &object;
            bestOrder = order;
        }
    }
    return best;
}

void WidgetSystem::setInputEnabled(bool enabled) {
    inputEnabled_ = enabled;
    if (!enabled)
        for (Pointer &pointer : pointers_)
            released(pointer, true);
}

bool WidgetSystem::tookPointer() const {
    return std::any_of(pointers_.begin(), pointers_.end(), [](const Pointer &pointer) { return pointer.taken; });
}

void WidgetSystem::select(SceneObject *object) {
    if (selected_ == object)
        return;
    const Ref<SceneObject> before = selected_;
    selected_ = object;
    if (before)
        before->select(false);
    if (selected_)
        selected_->select(true);
}

WidgetSystem::Pointer &WidgetSystem::pointerOf(long long id) {
    for (Pointer &pointer : pointers_)
        if (pointer.id == id)
            return pointer;
    pointers_.push_back({});
    pointers_.back().id = id;
    return pointers_.back();
}

void WidgetSystem::input() {
    // A pointer that was let go is remembered for one frame more, so that others see that a widget had it.
    std::erase_if(pointers_, [](const Pointer &pointer) { return pointer.over; });
    if (!inputEnabled_)
        return;
    refreshOrder();
    const Input &input = Input::current();
    if (input.mouseWentDown()) {
        Pointer &mouse = pointerOf(kMouse);
        mouse.start = mouse.place = toCanvas(input.mouse());
        pressed(mouse);
    } else if (input.mouseHeld()) {
        moved(pointerOf(kMouse), toCanvas(input.mouse()));
    } else if (input.mouseWentUp()) {
        moved(pointerOf(kMouse), toCanvas(input.mouse()));
        released(pointerOf(kMouse), false);
    }
    for (const Touch &touch : input.touches()) {
        Pointer &finger = pointerOf(touch.id);
        const Vec2 place = toCanvas(touch.position);
        if (touch.phase == TouchPhase::Began) {
            finger.start = finger.place = place;
            pressed(finger);
            continue;
        }
        moved(finger, place);
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled)
            released(finger, touch.phase == TouchPhase::Canceled);
    }
    if (input.hasTouch() && !input.mouseHeld())
        return;
    SceneObject *under = objectAt(toCanvas(input.mouse()));
    if (under != hovered_) {
        const Ref<SceneObject> before = hovered_;
        hovered_ = under;
        if (before)
            before->hover(false);
        if (hovered_)
            hovered_->hover(true);
    }
    if (input.wheel() != 0 && hovered_)
        if (ScrollView *view = ScrollView::above(*hovered_))
            view->wheel(input.wheel());
}

void WidgetSystem::pressed(Pointer &pointer) {
    pointer.pressed = objectAt(pointer.place);
    pointer.taken = pointer.pressed != nullptr;
    pointer.dragging = false;
    select(pointer.pressed);
    if (!pointer.pressed)
        return;
    const Ref<SceneObject> object = pointer.pressed;
    if (ScrollView *view = ScrollView::above(*object))
        view->press();
    if (object)
        object->press(true);
}

void WidgetSystem::moved(Pointer &pointer, Vec2 place) {
    const Vec2 movement = place - std::exchange(pointer.place, place);
    if (!pointer.pressed || (movement == Vec2(0) && !pointer.dragging))
        return;
    const float slack = pointer.id == kMouse ? kMouseSlack : kTouchSlack;
    const bool begins = !pointer.dragging && glm::distance(pointer.place, pointer.start) > slack;
    pointer.dragging |= begins;
    if (!pointer.dragging)
        return;
    const Ref<SceneObject> object = pointer.pressed;
    const Vec2 drag = begins ? place - pointer.start : movement;
    if (ScrollView *view = ScrollView::above(*object))
        view->drag(drag);
    if (object)
        object->drag(drag);
}

void WidgetSystem::released(Pointer &pointer, bool canceled) {
    pointer.over = true;
    const Ref<SceneObject> object = std::exchange(pointer.pressed, nullptr);
    if (!object)
        return;
    if (ScrollView *view = ScrollView::above(*object))
        view->release();
    const bool click = !canceled && !pointer.dragging && objectAt(pointer.place) == object;
    object->press(false);
    if (object && pointer.dragging)
        object->dragEnd();
    if (object && click)
        object->click();
}
