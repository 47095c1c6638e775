// Small parts and one-liners around the widgets: places and drawing order, a blocker for touches, a holder of a panel's
// parts.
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

// Holds its object at a share of the screen's width or height, as one of the scene's cameras sees it. Without a camera the
// canvas is the screen: for what is drawn on it.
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

// Lifts what is on its object out of its panel's order.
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

// The same for a panel; what it had before can be put back.
class UIPanel_Render : public Render_Extension {
public:
    void onStart() override { Apply(); }
    void OnChaged() override;
    void Apply() { OnChaged(); }
    void Reset();

private:
    int formerLayer_ = -1, formerOrder_ = -1;
};

// Spreads objects across the screen by fractions.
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

// Keeps touches from what lies under it, for a while.
class UI_TouchFilter : public Component {
public:
    void onCreate() override;
    void BlockForSeconds(float time);
    void BlockUntil(std::function<bool()> until);

private:
    Task block(std::function<bool()> until, float time);
};

class UI_FacebookBox : public Component {};

// Marks the object that holds a carousel's items.
class UI_DragContentTool : public Component {};

// Calls one function on one kind of touch; a greyed button's calls none.
class ButtonMessage : public Component {
public:
    enum class Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick };
    Trigger trigger = Trigger::OnClick;
    Callback function;

    void onClick() override { tell(Trigger::OnClick); }
    void onHover(bool over) override { tell(over ? Trigger::OnMouseOver : Trigger::OnMouseOut); }
    void onPress(bool down) override { tell(down ? Trigger::OnPress : Trigger::OnRelease); }
    void onDoubleClick() override { tell(Trigger::OnDoubleClick); }

private:
    void tell(Trigger happened) const;
};

class UIElement;
// The elements that stand directly in one object of the scene.
struct UIElementList {
    std::string name;
    std::vector<Ref<UIElement>> UIElements;
};

// Holds the parts of a panel so that code reaches them by number, with values of its own and actions for its buttons.
class UIElement : public Component {
public:
    using ClickAction = std::function<void(UIElement &)>;

    int EntryID = 0, IntValue = 0;
    std::string StringValue;
    float FloatValue = 0;
    bool ToggleValue = false, IsInUse = false;
    std::any ObjectValue;
    std::vector<Ref<Label>> Labels, Outlines; // an outline is its label's effect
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
    bool hasActions_ = false;
};

// Does nothing to an object that is none or lacks the widget.
namespace Panova_Extension {

void setButtonMessage(SceneObject *btn, ButtonMessage::Trigger trigger, Callback function);
// From now on the button calls this function, and no other that was registered here.
template <class Target, class Method, class... Bound>
void RegButtonEvent(SceneObject *btn, Target *target, ButtonMessage::Trigger trigger, Method function, Bound... bound) {
    setButtonMessage(btn, trigger, Callback(target, function, bound...));
}
void ChangeAtlas(SceneObject *container, std::shared_ptr<Atlas> atlas);
void SetSpriteOnOff(SceneObject *container, bool onOff);
void SetSpriteColorTint(SceneObject *container, Color color);
void SetLabel(SceneObject *container, const std::string &text);
void SelectSpriteTexture(SceneObject *container, const std::string &name, bool makePixlPerfect);
// Of several atlases the last one that has the picture.
void SelectSpriteTexture(SceneObject *container, const std::vector<std::shared_ptr<Atlas>> &atlasCollection, const std::string &name,
                                bool makePixlPerfect);
bool IsAtlasContainsSprite(SceneObject *container, const std::string &name);
void SetDepth(SceneObject *container, int depth);
void SetTexture(SceneObject *container, TextureRef texture);
void RepositionSortedItemsUnderGrid(SceneObject *container);
inline void RepositionSortedItemsTable(SceneObject *container) { RepositionSortedItemsUnderGrid(container); } // laid out alike
// Copies beside the mold, named with numbers from `index`; the mold itself is switched off.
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
