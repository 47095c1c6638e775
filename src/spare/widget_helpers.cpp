#include "spare/widget_helpers.h"

#include "base/log.h"
#include "engine/platform/input.h"
#include "engine/widgets/widget_system.h"
#include "foundation/core/to_text.h"
#include "spare/custom_extension.h"

#include <utility>

SCENE_FIELDS(RelativeScreenPosition, Cam, Direction, X, Y)
SCENE_PROPERTY(Render_Extension, SortingLayerID, &Render_Extension::SortingLayerID, &Render_Extension::setSortingLayerID)
SCENE_PROPERTY(Render_Extension, SortingOrder, &Render_Extension::SortingOrder, &Render_Extension::setSortingOrder)
SCENE_CLASS(Sprite_Render)
SCENE_CLASS(ParticleSystem_Render)
SCENE_CLASS(UIPanel_Render)
SCENE_FIELDS(UI_Layout, Direction, Type, MarginX, MarginY, Separation)
SCENE_OPTIONAL(UI_Layout, ObjectOrdering)
SCENE_CLASS(UI_TouchFilter)
SCENE_CLASS(UI_FacebookBox)
SCENE_CLASS(UI_DragContentTool)
SCENE_FIELDS(UIElement, EntryID, StringValue, FloatValue, ToggleValue, IsInUse, IntValue)
SCENE_OPTIONAL(UIElement, Labels, Outlines, Images, RawImages, Animations, InputFields, Sliders, Buttons, RectTrans, SceneObjects, SubLists,
               LayoutGroups, CanvasGroups)
SCENE_REGISTER(UIElement).field<UIElement>("Particles", &UIElement::Particles_, true);

// Keeps the object at a fraction of the screen's width (X) or height (Y), as the camera sees it.
void RelativeScreenPosition::SyncPosition() {
    if (!Cam)
        return placeOnCanvas();
    const Input &input = Input::current();
    CurrentScreenPoint = Cam->worldToScreen(object().position());
    if (Direction == UIDirection::Horizontal)
        CurrentScreenPoint.x = X * static_cast<float>(input.screenWidth());
    else
        CurrentScreenPoint.y = Y * static_cast<float>(input.screenHeight());
    object().setPosition(Cam->screenToWorld(CurrentScreenPoint));
}

// Without a camera, the object belongs to a widget on the canvas, whose origin is in its middle.
void RelativeScreenPosition::placeOnCanvas() {
    const WidgetSystem *widgets = WidgetSystem::current();
    if (!widgets || (!component<Widget>() && !component<Panel>()))
        return;
    Vec3 position = object().position();
    if (Direction == UIDirection::Horizontal)
        position.x = (X - 0.5f) * widgets->canvasSize().x;
    else
        position.y = (Y - 0.5f) * widgets->canvasSize().y;
    object().setPosition(position);
}

// --- Drawing order.

void Render_Extension::setSortingLayerID(int id) {
    const int newId = std::max(id, 0);
    if (std::exchange(mSortingLayerID, newId) != newId)
        OnChaged();
}

void Render_Extension::setSortingOrder(int order) {
    if (std::exchange(mSortingOrder, order) != order)
        OnChaged();
}

void Sprite_Render::OnChaged() {
    if (Sprite *sprite = component<Sprite>())
        sprite->setSortingOrder(mSortingOrder);
}

void ParticleSystem_Render::OnChaged() {
    if (Particles *particles = component<Particles>())
        particles->setSortingOrder(mSortingOrder);
}

// Applies the drawing order of this component to the panel. The first time, it stores the panel's own order for Reset(); -1 means
// that nothing is stored yet.
void UIPanel_Render::OnChaged() {
    Panel *panel = component<Panel>();
    if (!panel)
        return;
    if (previousLayer_ < 0) {
        previousLayer_ = panel->sortingLayer();
        previousOrder_ = panel->sortingOrder();
    }
    panel->setSortingLayer(mSortingLayerID);
    panel->setSortingOrder(mSortingOrder);
}

void UIPanel_Render::Reset() {
    if (Panel *panel = component<Panel>(); panel && previousLayer_ >= 0) {
        panel->setSortingLayer(previousLayer_);
        panel->setSortingOrder(previousOrder_);
    }
}

// The first object is at the margin. With UniformSeparation, the last one is at the opposite margin. A single object is in the middle.
void UI_Layout::SyncLayout() {
    const auto count = static_cast<float>(ObjectOrdering.size());
    const float margin = Direction == LayoutDirection::Horizontal ? MarginX : MarginY;
    const float step = Type == LayoutType::LinerArrangement ? Separation : (1 - 2 * margin) / std::max(count - 1, 1.0f);
    float fraction = ObjectOrdering.size() == 1 ? 0.5f : margin;
    for (const Ref<SceneObject> &object : ObjectOrdering) {
        if (!object)
            continue;
        if (RelativeScreenPosition *position = object->component<RelativeScreenPosition>()) {
            position->X = position->Y = fraction; // the object only uses the one that belongs to its own Direction
            position->SyncPosition();
        }
        fraction += step;
    }
}

void UI_TouchFilter::onCreate() {
    if (BoxCollider *collider = component<BoxCollider>())
        collider->setEnabled(false);
}

// This object has a collider that lies over others. While it is enabled, it catches all touches.
Task UI_TouchFilter::block(std::function<bool()> condition, float time) {
    const Ref<BoxCollider> collider = component<BoxCollider>();
    if (collider)
        collider->setEnabled(true);
    if (condition)
        co_await until(condition);
    else
        co_await seconds(time);
    if (collider)
        collider->setEnabled(false);
}

void UI_TouchFilter::BlockForSeconds(float time) {
    start(block({}, time));
}

void UI_TouchFilter::BlockUntil(std::function<bool()> condition) {
    start(block(std::move(condition), 0));
}

void ButtonMessage::callFor(Trigger event) const {
    const Button *button = component<Button>();
    if (event == trigger && (!button || button->interactable()))
        function();
}

void FieldTraits<std::vector<UIElementList>>::copy(const Field &from, Field &to, const CopyMap &copies) {
    to = from;
    for (UIElementList &list : to)
        for (Ref<UIElement> &element : list.UIElements)
            element = copies.copyOf(element);
}

void FieldTraits<std::vector<UIElementList>>::bind(Field &field, const std::string &name, bool, FieldBinder &binder) {
    field.clear();
    while (const SceneObject *object = binder.find(name + std::to_string(field.size()))) {
        field.push_back({object->name(), {}});
        for (const auto &child : object->children())
            if (UIElement *element = child->component<UIElement>())
                field.back().UIElements.push_back(element);
    }
}

// Runs the action that other code has set for one of this panel's buttons.
void UIElement::OnClick(int ActionID) {
    if (!wereActionsSet_) {
        Log::warning(name() + ": OnClickAction is null");
        return;
    }
    const auto found = OnClickActions.find(ActionID);
    if (found == OnClickActions.end())
        Log::warning(name() + ": invalid Action ID " + std::to_string(ActionID));
    else if (const ClickAction action = found->second) // a copy, because the action may replace itself in the map
        action(*this);
}

void UIElement::SetOnClickActionDict(std::map<int, ClickAction> table) {
    OnClickActions = std::move(table);
    wereActionsSet_ = true;
}

void UIElement::SetOnClickAction(const std::vector<ClickAction> &handlers) {
    wereActionsSet_ = true;
    for (std::size_t i = 0; i < handlers.size(); ++i)
        OnClickActions[static_cast<int>(i)] = handlers[i];
}

void UIElement::SetOnClickAction(ClickAction handler) {
    wereActionsSet_ = true;
    OnClickActions[0] = std::move(handler);
}

void UIElement::AddAction(int ActionID, ClickAction handler) {
    wereActionsSet_ = true;
    if (!OnClickActions.insert_or_assign(ActionID, std::move(handler)).second)
        Log::warning("Overriding existing Action on [" + name() + "] Action ID: " + std::to_string(ActionID));
}

void UIElement::ResetActions() {
    wereActionsSet_ = true;
    OnClickActions.clear();
}

namespace {

template <class T, class Function>
void withWidget(SceneObject *container, Function function) {
    if (T *widget = container ? container->component<T>() : nullptr)
        function(*widget);
}

} // namespace

void Panova_Extension::setButtonMessage(SceneObject *btn, ButtonMessage::Trigger trigger, Callback function) {
    if (!btn)
        return;
    ButtonMessage &message = CustomExtension::EnsureCompo<ButtonMessage>(*btn);
    message.trigger = trigger;
    message.function = std::move(function);
}
void Panova_Extension::ChangeAtlas(SceneObject *container, std::shared_ptr<Atlas> atlas) {
    withWidget<Sprite>(container, [&](Sprite &sprite) { sprite.setAtlas(std::move(atlas)); });
}
void Panova_Extension::SetSpriteOnOff(SceneObject *container, bool onOff) {
    withWidget<Sprite>(container, [=](Sprite &sprite) { sprite.setEnabled(onOff); });
}
void Panova_Extension::SetSpriteColorTint(SceneObject *container, Color color) {
    withWidget<Sprite>(container, [=](Sprite &sprite) { sprite.setColor(color); });
}
void Panova_Extension::SetLabel(SceneObject *container, const std::string &text) {
    withWidget<Label>(container, [&](Label &label) { label.setText(text); });
}

void Panova_Extension::SelectSpriteTexture(SceneObject *container, const std::string &name, bool makePixlPerfect) {
    withWidget<Sprite>(container, [&](Sprite &sprite) {
        sprite.setSpriteName(name);
        if (makePixlPerfect)
            sprite.makePixelPerfect();
    });
}

void Panova_Extension::SelectSpriteTexture(SceneObject *container, const std::vector<std::shared_ptr<Atlas>> &atlasCollection, const std::string &name,
                                           bool makePixlPerfect) {
    for (const auto &atlas : atlasCollection)
        if (atlas && atlas->find(name))
            ChangeAtlas(container, atlas);
    SelectSpriteTexture(container, name, makePixlPerfect);
}

bool Panova_Extension::IsAtlasContainsSprite(SceneObject *container, const std::string &name) {
    const Sprite *sprite = container ? container->component<Sprite>() : nullptr;
    return sprite && sprite->hasSprite(name);
}

void Panova_Extension::SetDepth(SceneObject *container, int depth) {
    withWidget<Sprite>(container, [=](Sprite &sprite) { sprite.setDepth(depth); });
    withWidget<Label>(container, [=](Label &label) { label.setDepth(depth); });
}
void Panova_Extension::SetTexture(SceneObject *container, TextureRef texture) {
    withWidget<TextureWidget>(container, [&](TextureWidget &widget) { widget.setTexture(std::move(texture)); });
}
void Panova_Extension::RepositionSortedItemsUnderGrid(SceneObject *container) {
    withWidget<ChildLayout>(container, [](ChildLayout &layout) { layout.repositionNow = true; });
}

// Fills a list or a table with `copy` copies of its template (`mold`). Their names end with consecutive numbers from `index` on,
// which have at least `digit` digits.
std::vector<SceneObject *> Panova_Extension::CloneMoldForTable(SceneObject *mold, int copy, const std::string &name, int index, int digit) {
    std::vector<SceneObject *> copies;
    if (!mold)
        return copies;
    mold->setActive(false);
    for (int i = 0; i < copy; ++i) {
        SceneObject &clone = SceneObject::createCopy(*mold, mold->parent());
        clone.setName(numberedName(name, index + i, static_cast<std::size_t>(std::max(digit, 0))));
        clone.setActive(true);
        copies.push_back(&clone);
    }
    return copies;
}

void Panova_Extension::CacheDragPanelState(SceneObject *container, Vec3 &position, Vec4 &clipRange) {
    position = Vec3(0);
    clipRange = Vec4(0);
    withWidget<Panel>(container, [&](Panel &panel) {
        position = panel.object().position();
        clipRange = Vec4(panel.clipOffset(), panel.viewSize());
    });
}

void Panova_Extension::RecoverDragPanelState(SceneObject *container, Vec3 position, Vec4 clipRange) {
    withWidget<Panel>(container, [&](Panel &panel) {
        panel.object().setPosition(position);
        panel.setClipOffset(Vec2(clipRange));
        panel.setViewSize(Vec2(clipRange.z, clipRange.w));
    });
}
