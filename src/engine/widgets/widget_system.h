// WidgetSystem: gives the pointer's touches to the colliders, lays out what asked for it and draws all widgets as one
// ordered list. The canvas shows at least 1920 x 1080 units; (0, 0) is its middle. Wide screens show more at the sides,
// narrow ones above and below.
//
// A touch belongs to the topmost collider under it until it ends. It is a click when it ends there, unless it became a
// drag: of the object itself, or of the scroll view around it.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/platform/input.h"
#include "engine/scene/world.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/widget.h"

#include <functional>
#include <vector>

class ScrollView;

class WidgetSystem : public WorldSystem {
public:
    static constexpr Vec2 kCanvas{1920, 1080};

    explicit WidgetSystem(World &world);
    ~WidgetSystem() override;
    static WidgetSystem *current();

    // --- The canvas.
    Vec2 canvasSize() const;
    float density() const;            // pixels for one unit
    Vec2 toCanvas(Vec2 pixels) const; // from a place of Input
    Vec2 toPixels(Vec2 place) const;

    // --- Touches.
    // One switch for the widgets' mouse, touch, keyboard and controller input.
    void setInputEnabled(bool enabled);
    bool inputEnabled() const { return inputEnabled_; }
    // A widget holds a touch of this frame, or held it until now: nobody else may use it. The mouse is a touch too.
    static constexpr long long kMouse = -1, kAny = -2;
    bool tookPointer(long long touch = kAny) const;
    SceneObject *objectAt(Vec2 canvasPlace);
    // Where the newest touch is, or the mouse.
    Vec2 pointerPlace() const { return pointerPlace_; }
    // What the player works with: it was pressed last, or code chose it.
    SceneObject *selected() const { return selected_; }
    void select(SceneObject *object);
    SceneObject *hovered() const { return hovered_; }

    // Drawn over everything: the black cover of a scene change.
    std::function<float()> cover;

    void input() override;
    void layout() override;
    void draw() override;

private:
    // Its turn to be drawn: layer, order, the panel's depth and place in the tree, its own depth and place.
    using Rank = std::array<int, 6>;
    struct Group { // all that stands in one panel; the first one stands in none
        const Panel *panel = nullptr;
        int outer = 0; // index of the group that the panel stands in
        int item = -1; // and of the widget, if any
        Rank rank{};
        float alpha = 1;
        Box clip = Box::everywhere();
    };
    struct Item {
        Widget *widget;
        int outer; // index of the widget that it stands in, or -1
        int group;
        Rank rank;
        float alpha = 1, light = 1;
    };
    struct Target {
        BoxCollider *collider;
        int group;
        Rank rank;
    };
    struct Scope { // what an object hands on to those in it
        int group = 0, item = -1, depth = 0;
    };
    struct Pointer {
        long long id = 0;
        Vec2 start{0}, place{0};
        Ref<SceneObject> pressed;
        Ref<ScrollView> view; // that it drags
        bool taken = false, dragging = false, over = false;
    };

    void refresh();
    void visit(const SceneObject &object, Scope scope);
    Scope enter(const Panel &panel, const Scope &outer);
    void updateClips();
    void updateCanvas();

    void updateItems();
    float groupAlpha(int index);
    // False: it looks as it did in the last frame.
    bool updateItem(const Item &item);
    void place(Widget &widget, bool rests) const;
    void addClipped(const WidgetQuad &quad, const std::array<Vec2, 4> &corners, Widget::Drawn &drawn) const;
    void fillList(float covered);

    const Target *targetAt(Vec2 place);
    Pointer &pointerOf(long long id);
    void mouse(const Input &input);
    void touch(const Touch &touch);
    void hover(SceneObject *object);
    void pressed(Pointer &pointer, Vec2 place);
    void moved(Pointer &pointer, Vec2 place);
    void released(Pointer &pointer, bool canceled);
    void clicked(SceneObject &object);
    bool endsOn(const SceneObject &object, const Pointer &pointer);

    World &world_;
    std::vector<Group> groups_; // outer ones before inner ones
    std::vector<Item> items_;   // in the order of the tree
    std::vector<int> order_;    // in which they are drawn
    std::vector<Target> targets_; // topmost first
    std::uint32_t version_ = 0;
    int turn_ = 0;
    Vec2 canvas_{0};
    float density_ = 0;
    std::uint32_t fontsVersion_ = 0, canvasVersion_ = 0;

    std::vector<Pointer> pointers_;
    Ref<SceneObject> selected_, hovered_, lastClicked_;
    double lastClickAt_ = 0;
    Vec2 pointerPlace_{0}, mousePlace_{0};
    bool inputEnabled_ = true, mouseInUse_ = false;

    FlatList list_;
    float covered_ = 0;
    bool listOutdated_ = true;
};
