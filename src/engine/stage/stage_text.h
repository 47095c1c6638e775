// StageText: a text in 3D space, such as the points on the table's display. It is readable when seen along its object's +z
// axis, like a picture on a wall.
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

    float size = 0.03f; // height of a line in world units
    float align = 0.5f; // which point of the text is at the object's position: 0 is its left end, 1 its right end
    float pixels = 64;  // height of a line in the texture, in pixels; should be about its height on the screen
    bool bold = true;

    void onEnable() override;
    void onFrame() override;

private:
    void updateTexture();
    std::string text_;
    Color color_;
    Ref<MeshRenderer> renderer_;
    bool isTextureOutdated_ = true;
    std::uint32_t fontsVersion_ = 0;
};
