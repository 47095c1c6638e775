// WidgetSystem: lays out what asked for it, gives the pointer to the widgets and draws them all as one ordered list. The
// canvas shows at least 1920 x 1080 units; (0, 0) is its middle. Wide screens show more at the sides, narrow ones above
// and below.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/scene/world.h"
#include "engine/widgets/widget.h"
#include "engine/widgets/widget_order.h"
#include "engine/widgets/widget_touches.h"

#include <algorithm>
#include <functional>
#include <vector>

class WidgetSystem : public WorldSystem {
public:
    static constexpr Vec2 kCanvas{1920, 1080};

    explicit WidgetSystem(World &world);
    ~WidgetSystem() override;
    static WidgetSystem *current();

    // --- The canvas.
    Vec2 canvasSize() const;
    // What screens are laid out in, in the canvas's middle: all of it, unless it is higher than 4:3. There only what lies behind
    // them goes on above and below.
    static Vec2 pictureIn(Vec2 canvas) { return {canvas.x, std::min(canvas.y, canvas.x * 3 / 4)}; }
    Vec2 pictureSize() const { return pictureIn(canvasSize()); }
    float density() const;            // pixels for one unit
    Vec2 toCanvas(Vec2 pixels) const; // from a place of Input
    Vec2 toPixels(Vec2 place) const;

    // --- Touches.
    // One switch for the widgets' mouse, touch, keyboard and controller input.
    void setInputEnabled(bool enabled);
    bool inputEnabled() const { return inputEnabled_; }
    // A widget holds a touch of this frame, or held it until now: nobody else may use it. The mouse is a touch too.
    bool tookPointer(long long touch = WidgetTouches::kAny) const { return touches_.took(touch); }
    SceneObject *objectAt(Vec2 canvasPlace) { return touches_.objectAt(canvasPlace); }
    // Where the newest touch is, or the mouse.
    Vec2 pointerPlace() const { return touches_.place(); }
    // What the player works with: it was pressed last, or code chose it.
    SceneObject *selected() const { return touches_.selected(); }
    void select(SceneObject *object) { touches_.select(object); }
    SceneObject *hovered() const { return touches_.hovered(); }
    void colliderGoes(const BoxCollider &collider) { touches_.uncover(collider); }

    // Drawn over everything: the black cover of a scene change.
    std::function<float()> cover;

    void input() override;
    void layout() override;
    void draw() override;

private:
    void updateCanvas();
    // False: it looks as it did in the last frame.
    bool updateItem(const WidgetOrder::Item &item);
    void place(Widget &widget, bool rests) const;
    void addClipped(const WidgetQuad &quad, const std::array<Vec2, 4> &corners, Widget::Drawn &drawn) const;
    void fillList(float covered);

    World &world_;
    WidgetOrder order_;
    WidgetTouches touches_{world_, order_};
    bool inputEnabled_ = true;

    Vec2 canvas_{0};
    float density_ = 0;
    std::uint32_t fontsVersion_ = 0, canvasVersion_ = 0;
    FlatList list_;
    std::uint32_t listVersion_ = 0; // of the order that it was filled in
    float covered_ = 0;
};
