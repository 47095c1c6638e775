// WidgetSystem: gives the pointer's touches to the colliders, keeps anchored objects in their places and draws all
// widgets as one ordered list. The canvas is 1080 units high whatever the screen; (0, 0) is its middle.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/platform/input.h"
#include "engine/scene/world.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/panel.h"
#include "engine/widgets/widget.h"

#include <functional>
#include <vector>

class WidgetSystem : public WorldSystem {
public:
    static constexpr float kCanvasHeight = 1080;

    explicit WidgetSystem(World &world);
    ~WidgetSystem() override;
    static WidgetSystem *current();

    // --- The canvas.
    Vec2 canvasSize() const;
    float density() const; // pixels for one unit
    Vec2 toCanvas(Vec2 pixels) const; // from a place of Input
    Vec2 toPixels(Vec2 place) const;

    // --- Touches.
    // One switch for the widgets' mouse, touch, keyboard and controller input.
    void setInputEnabled(bool enabled);
    bool inputEnabled() const { return inputEnabled_; }
    // A widget holds a touch of this frame, or held it until now: nobody else may use it.
    bool tookPointer() const;
    SceneObject *objectAt(Vec2 canvasPlace) const;
    SceneObject *selected() const { return selected_; }
    void select(SceneObject *object);
    SceneObject *hovered() const { return hovered_; }

    // Drawn over everything: the black cover of a scene change.
    std::function<float()> cover;

    void input() override;
    void layout() override;
    void draw() override;

private:
    struct Pointer {
        long long id = 0;
        Vec2 start{0}, place{0};
        Ref<SceneObject> pressed;
        bool taken = false, dragging = false, over = false;
    };
    struct Clip {
        Vec2 low{-1e9f}, high{1e9f};
        bool contains(Vec2 p) const { return p.x >= low.x && p.y >= low.y && p.x <= high.x && p.y <= high.y; }
        bool overlaps(Vec2 l, Vec2 h) const { return h.x > low.x && h.y > low.y && l.x < high.x && l.y < high.y; }
    };
    struct PanelState {
        Panel *panel;
        int above; // index, or -1
        float alpha;
        Clip clip;
        int rank; // its turn to be drawn
    };
    using TreePath = std::vector<std::uint32_t>; // sibling indices from the top

    void refreshOrder();
    void rankPanels();
    int panelIndex(Panel *panel);
    void updatePanels();
    Clip clipOf(const SceneObject &object) const;
    void pressed(Pointer &pointer);
    void moved(Pointer &pointer, Vec2 place);
    void released(Pointer &pointer, bool canceled);
    Pointer &pointerOf(long long id);
    void drawWidget(Widget &widget, const PanelState *panel);
    void addClipped(const WidgetQuad &quad, std::array<Vec2, 4> corners, std::uint32_t color, const Clip &clip);

    World &world_;
    std::vector<PanelState> panels_;
    struct Drawn {
        Widget *widget;
        int panel; // index, or -1
        TreePath path;
    };
    std::vector<Drawn> drawn_; // in order
    std::uint32_t orderVersion_ = 0;
    std::vector<Pointer> pointers_;
    Ref<SceneObject> selected_, hovered_;
    bool inputEnabled_ = true;
    FlatList list_;
};
