// Small components and functions for widgets: positions, drawing order, blocking touches, access to the parts of a panel.
#pragma once

#include "engine/stage/animation.h"
#include "engine/stage/camera.h"
#include "engine/widgets/button.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/grid.h"
#include "engine/widgets/label.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/particles.h"
#include "engine/widgets/scroll_bar.h"
#include "engine/widgets/sprite.h"
#include "engine/widgets/text_input.h"

#include <any>
#include <functional>
#include <map>
#include <string>
#include <vector>

// Keeps its object at a fraction of the screen's width or height (X or Y, from 0 to 1), as seen by the camera. Without a camera, the
// position is on the canvas, which only works for widgets.
class RelativeScreenPosition : public Component {
public:
    enum class UIDirection { Horizontal, Vertical };
    Ref<Camera> Cam;
    UIDirection Direction = UIDirection::Horizontal;
    float X = 0, Y = 0;
    Vec3 CurrentScreenPoint{0};
    void Init() { SyncPosition(); }
    void SyncPosition();
    void onFrame() override { SyncPosition(); }

private:
    void placeOnCanvas();
};

// Sets the drawing order of the component on its object, independently of the panel.
class Render_Extension : public Component {
public:
    int SortingLayerID() const { return mSortingLayerID; }
    void setSortingLayerID(int id);
    int SortingOrder() const { return mSortingOrder; }
    void setSortingOrder(int order);
    virtual void OnChaged() {}

protected:
    int mSortingLayerID = 0, mSortingOrder = 0;
};
class Sprite_Render : public Render_Extension {
public:
    void onStart() override { OnChaged(); }
    void OnChaged() override;
};
class ParticleSystem_Render : public Render_Extension {
public:
    void onStart() override { OnChaged(); }
    void OnChaged() override;
};

// Sets the drawing order of the panel on its object. Reset() restores the previous order.
class UIPanel_Render : public Render_Extension {
public:
    void onStart() override { Apply(); }
    void OnChaged() override;
    void Apply() { OnChaged(); }
    void Reset();

private:
    int previousLayer_ = -1, previousOrder_ = -1;
};

// Arranges objects in a row or column: evenly between the margins, or (LinerArrangement) one after the other at a fixed distance. The
// margins and the separation are fractions of the screen's width or height.
class UI_Layout : public Component {
public:
    enum class LayoutDirection { Horizontal, Vertical };
    enum class LayoutType { UniformSeparation, LinerArrangement };
    LayoutDirection Direction = LayoutDirection::Horizontal;
    LayoutType Type = LayoutType::UniformSeparation;
    float MarginX = 0, MarginY = 0, Separation = 0;
    std::vector<Ref<SceneObject>> ObjectOrdering;

    void Init() { SyncLayout(); }
    void SyncLayout();
    void onFrame() override { SyncLayout(); }
};

// Temporarily blocks touches of everything under it.
class UI_TouchFilter : public Component {
public:
    void onCreate() override;
    void BlockForSeconds(float time);
    void BlockUntil(std::function<bool()> until);

private:
    Task block(std::function<bool()> until, float time);
};

class UI_FacebookBox : public Component {};

// Marks the object that contains the items of a carousel.
class UI_DragContentTool : public Component {};

// Calls a function for one kind of input, unless the object is a disabled button.
class ButtonMessage : public Component {
public:
    enum class Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick };
    Trigger trigger = Trigger::OnClick;
    Callback function;

    void onClick() override { callFor(Trigger::OnClick); }
    void onHover(bool over) override { callFor(over ? Trigger::OnMouseOver : Trigger::OnMouseOut); }
    void onPress(bool down) override { callFor(down ? Trigger::OnPress : Trigger::OnRelease); }
    void onDoubleClick() override { callFor(Trigger::OnDoubleClick); }

private:
    void callFor(Trigger event) const;
};

class UIElement;
// The elements that are children of one scene object.
struct UIElementList {
    std::string name;
    std::vector<Ref<UIElement>> UIElements;
};

// Gives code access to the parts of a panel by index. It also stores values for the panel and the actions of its buttons.
class UIElement : public Component {
public:
    using ClickAction = std::function<void(UIElement &)>;

    int EntryID = 0, IntValue = 0;
    std::string StringValue;
    float FloatValue = 0;
    bool ToggleValue = false, IsInUse = false;
    std::any ObjectValue;
    std::vector<Ref<Label>> Labels, Outlines; // an outline is drawn by its label
    std::vector<Ref<Sprite>> Images;
    std::vector<Ref<TextureWidget>> RawImages;
    std::vector<Ref<Animation>> Animations;
    std::vector<Ref<TextInput>> InputFields;
    std::vector<Ref<Slider>> Sliders;
    std::vector<Ref<Button>> Buttons;
    std::vector<Ref<Widget>> RectTrans;
    std::vector<Ref<SceneObject>> SceneObjects;
    std::vector<Ref<Particles>> Particles_;
    std::vector<UIElementList> SubLists;
    std::vector<Ref<ChildLayout>> LayoutGroups;
    std::vector<Ref<Panel>> CanvasGroups; // faded as a whole

    void OnClick(int ActionID);
    const std::map<int, ClickAction> &GetOnClickActions() const { return OnClickActions; }
    void SetOnClickActionDict(std::map<int, ClickAction> table);
    void SetOnClickAction(const std::vector<ClickAction> &handlers);
    void SetOnClickAction(ClickAction handler);
    void SetOnClickAction(std::nullptr_t) { ResetActions(); }
    void AddAction(int ActionID, ClickAction handler);
    void ResetActions();

private:
    std::map<int, ClickAction> OnClickActions;
    bool wereActionsSet_ = false;
};

// These functions do nothing if the object is null or has no such widget.
namespace Panova_Extension {

void setButtonMessage(SceneObject *btn, ButtonMessage::Trigger trigger, Callback function);
// Makes the button call this function. It replaces the one that was registered before.
template <class Target, class Method, class... Bound>
void RegButtonEvent(SceneObject *btn, Target *target, ButtonMessage::Trigger trigger, Method function, Bound... bound) {
    setButtonMessage(btn, trigger, Callback(target, function, bound...));
}
void ChangeAtlas(SceneObject *container, std::shared_ptr<Atlas> atlas);
void SetSpriteOnOff(SceneObject *container, bool onOff);
void SetSpriteColorTint(SceneObject *container, Color color);
void SetLabel(SceneObject *container, const std::string &text);
void SelectSpriteTexture(SceneObject *container, const std::string &name, bool makePixlPerfect);
// Uses the last of the atlases that contains the picture.
void SelectSpriteTexture(SceneObject *container, const std::vector<std::shared_ptr<Atlas>> &atlasCollection, const std::string &name,
                                bool makePixlPerfect);
bool IsAtlasContainsSprite(SceneObject *container, const std::string &name);
void SetDepth(SceneObject *container, int depth);
void SetTexture(SceneObject *container, TextureRef texture);
void RepositionSortedItemsUnderGrid(SceneObject *container);
inline void RepositionSortedItemsTable(SceneObject *container) { RepositionSortedItemsUnderGrid(container); } // both layouts are the same component
// Creates `copy` copies of the mold with the same parent and deactivates the mold. Their names end with numbers from `index` on, which
// have at least `digit` digits.
std::vector<SceneObject *> CloneMoldForTable(SceneObject *mold, int copy, const std::string &name, int index, int digit);
void CacheDragPanelState(SceneObject *container, Vec3 &position, Vec4 &clipRange);
void RecoverDragPanelState(SceneObject *container, Vec3 position, Vec4 clipRange);

} // namespace Panova_Extension

template <>
struct FieldTraits<std::vector<UIElementList>> {
    using Field = std::vector<UIElementList>;
    static constexpr bool kIsReference = true;
    static bool parse(std::string_view, Field &) { return false; }
    static void copy(const Field &from, Field &to, const CopyMap &copies);
    static void bind(Field &field, const std::string &name, bool optional, FieldBinder &binder);
};

ENUM_NAMES(RelativeScreenPosition::UIDirection, Horizontal, Vertical)
ENUM_NAMES(UI_Layout::LayoutDirection, Horizontal, Vertical)
ENUM_NAMES(UI_Layout::LayoutType, UniformSeparation, LinerArrangement)
