// StageText: a text that stands in space among the solid things, such as the points on the table's display. It faces its
// object's -z, like a picture on a wall that is seen along +z.
#pragma once

#include "engine/graphics/fonts.h"
#include "engine/scene/color_field.h"
#include "engine/stage/mesh_renderer.h"

class StageText : public Component {
public:
    const std::string &text() const { return text_; }
    void setText(const std::string &text);
    Color color() const { return color_; }
    void setColor(Color color);

    float size = 0.03f;   // height of a line, in the stage's units
    float align = 0.5f;   // where its object stands: 0 at its left end, 1 at its right end
    float pixels = 64;    // height of a line in its picture: about what it covers on the screen
    bool bold = true;

    void onEnable() override { drawn_ ? void() : draw(); }
    void onFrame() override;

private:
    void draw();
    std::string text_;
    Color color_;
    Ref<MeshRenderer> picture_;
    bool drawn_ = false;
    std::uint32_t fontsVersion_ = 0;
};
