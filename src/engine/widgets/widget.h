// Widget: the base of everything flat that is drawn: sprites, texts, pictures. It has a size around its object's
// place, a colour, and a depth within its panel. Widgets of inactive windows may be written to at any time.
#pragma once

#include "engine/graphics/color.h"
#include "engine/graphics/renderer.h"
#include "engine/scene/listed.h"
#include "engine/scene/scene_class.h"

#include <array>
#include <vector>

class Panel;

template <>
struct FieldText<Color> {
    static bool read(std::string_view text, Color &value) {
        const auto color = Color::fromHex(text);
        return color ? (value = *color, true) : false;
    }
};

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
    float width() const { return size_.x; }
    float height() const { return size_.y; }
    Vec2 size() const { return size_; }
    void setWidth(float width) { setSize({width, size_.y}); }
    void setHeight(float height) { setSize({size_.x, height}); }
    void setSize(Vec2 size);
    // Which point of it stands at the object's place: (0.5, 0.5) its middle, (0, 1) its top left.
    Vec2 pivot() const { return pivot_; }
    void setPivot(Vec2 pivot);
    // Its rectangle around the object's place.
    Vec2 low() const { return -pivot_ * size_; }
    Vec2 high() const { return (Vec2(1) - pivot_) * size_; }

    int depth() const { return depth_; }
    void setDepth(int depth);

    Color color() const { return color_; }
    void setColor(Color color);
    float alpha() const { return color_.a; }
    void setAlpha(float alpha) { setColor(color_.withAlpha(alpha)); }
    // Its own opacity times that of the widgets and panels above it.
    float visibleAlpha() const;

    Panel *panel() const; // the nearest one at or above its object
    // Has the picture made anew before it is drawn next.
    void changed() { changed_ = true; }

protected:
    // Makes the picture. Colours in it are multiplied by the widget's opacity when drawn.
    virtual void build(std::vector<WidgetQuad> &quads) = 0;
    // Texts stand on whole pixels, so that they stay sharp.
    virtual bool onWholePixels() const { return false; }

private:
    friend class WidgetSystem;
    const std::vector<WidgetQuad> &quads();

    Vec2 size_{100, 100};
    Vec2 pivot_{0.5f};
    Color color_;
    int depth_ = 0;
    bool changed_ = true;
    std::vector<WidgetQuad> quads_;
    // Kept by the widget system as long as the tree stands.
    Ref<Widget> above_;
    Ref<Panel> panel_;
    int order_ = 0;
};
