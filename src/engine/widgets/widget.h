// Widget: the base of everything flat that is drawn: sprites, texts, pictures. It has a size around its object's
// place, a colour, and a depth within its panel. Widgets of inactive windows may be written to at any time.
//
// What stands later in the file is drawn over what stands before it, and children over their parent. A depth lifts a
// widget and all that is in it over the others of its panel, or below them.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/scene/color_field.h"
#include "engine/scene/listed.h"
#include "engine/widgets/box.h"

#include <array>
#include <optional>
#include <vector>

class Panel;

// One rectangle of a widget's picture, in units around the object's place, y up.
struct WidgetQuad {
    Texture *texture = nullptr;
    std::array<Vec2, 4> corners; // top left, top right, bottom right, bottom left
    std::array<Vec2, 4> uvs;
    Color color;

    static WidgetQuad rectangle(Texture *texture, Vec2 low, Vec2 high, Vec4 uv, Color color = {});
};

class Widget : public Listed<Widget> {
public:
    // Without a size of its own, a picture comes in its pixels' size.
    float width() const { return size_.x; }
    float height() const { return size_.y; }
    Vec2 size() const { return size_; }
    void setWidth(float width) { setSize({width, size_.y}); }
    void setHeight(float height) { setSize({size_.x, height}); }
    void setSize(Vec2 size);
    // Brings a size that follows the content up to date, as a text's does; it is always done before drawing.
    virtual void fitSize() {}
    // Which point of it stands at the object's place: (0.5, 0.5) its middle, (0, 1) its top left.
    Vec2 pivot() const { return pivot_; }
    void setPivot(Vec2 pivot);
    // Its rectangle around the object's place.
    Vec2 low() const { return -pivot_ * size_; }
    Vec2 high() const { return (Vec2(1) - pivot_) * size_; }

    int depth() const { return depth_; }
    void setDepth(int depth);
    // Lifts it alone out of its panel's order, over panels of a lower one.
    int sortingOrder() const { return sortingOrder_; }
    void setSortingOrder(int order);

    Color color() const { return color_; }
    void setColor(Color color);
    float alpha() const { return color_.a; }
    void setAlpha(float alpha) { setColor(color_.withAlpha(alpha)); }
    // How brightly it and the widgets in it are lit: buttons darken when pressed, whatever their colours.
    float light() const { return light_; }
    void setLight(float light) { light_ = light; }

    Panel *panel() const; // the nearest one at or above its object
    // Has the picture made anew before it is drawn next.
    void changed() { changed_ = true; }

protected:
    // Makes the picture. Colours in it are multiplied by the widget's opacity when drawn.
    virtual void build(std::vector<WidgetQuad> &quads) = 0;
    // It has come to rest at this size on the canvas: what is made of pixels is made for it.
    virtual void restsAt(float scale) { (void)scale; }
    // The point that stands on a whole pixel so that the picture stays sharp, if it needs to.
    virtual std::optional<Vec2> sharpPoint() { return std::nullopt; }

private:
    friend class WidgetSystem;
    const std::vector<WidgetQuad> &quads();

    Vec2 size_{0};
    Vec2 pivot_{0.5f};
    Color color_;
    float light_ = 1;
    int depth_ = 0, sortingOrder_ = 0;
    bool changed_ = true;
    std::vector<WidgetQuad> quads_;

    // What the widget system drew of it last, and in which circumstances.
    struct Drawn {
        std::vector<FlatQuad> quads;
        struct Circumstances {
            std::uint32_t place = 0, canvas = 0; // versions; no place yet is 0
            Box clip;
            float alpha = 0, light = 0;
            bool operator==(const Circumstances &) const = default;
        } in;
        bool sharp = false; // or on its way
    } drawn_;
};
