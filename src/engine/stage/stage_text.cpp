#include "engine/stage/stage_text.h"

#include "engine/scene/scene_files.h"

#include <cmath>

SCENE_FIELDS(StageText, size, align, pixels, bold)
SCENE_PROPERTY(StageText, text, &StageText::text, &StageText::setText)
SCENE_PROPERTY(StageText, color, &StageText::color, &StageText::setColor)
SCENE_ELEMENT("stagetext", "StageText")

void StageText::setText(const std::string &text) {
    if (text == text_)
        return;
    text_ = text;
    drawn_ = false;
    draw();
}

void StageText::setColor(Color color) {
    color_ = color;
    if (picture_)
        picture_->setColor(color);
}

void StageText::onFrame() {
    if (fontsVersion_ != Fonts::current().version())
        draw(); // the language has other shapes for the same characters
}

void StageText::draw() {
    if (!isActiveAndEnabled())
        return; // it is drawn once it is shown
    drawn_ = true;
    if (!picture_)
        picture_ = component<MeshRenderer>() ? component<MeshRenderer>() : &object().add<MeshRenderer>();
    Fonts &fonts = Fonts::current();
    fontsVersion_ = fonts.version();
    TextStyle style;
    style.size = pixels;
    style.bold = bold;
    TextLayout layout;
    fonts.layOut(text_, style, {}, layout);
    const std::span<const PlacedGlyph> glyphs = fonts.renderGlyphs(layout, style, 1);
    const float margin = std::ceil(pixels / 5); // for what reaches out of the line, and for soft edges
    const Vec2 room = glm::ceil(layout.size) + margin * 2;
    picture_->setEnabled(!glyphs.empty());
    if (!picture_->enabled())
        return;

    std::vector<TexturedQuad> quads;
    for (const PlacedGlyph &glyph : glyphs) {
        TexturedQuad quad{glyph.texture, {}};
        for (std::size_t i = 0; i < 4; ++i) {
            const Vec2 corner(i == 1 || i == 2, i >= 2);
            quad.corners[i] = {glyph.topLeft + margin + corner * glyph.size, Vec2(glyph.uv.x, glyph.uv.y) + corner * Vec2(glyph.uv.z, glyph.uv.w),
                               glyph.color.packed()};
        }
        quads.push_back(quad);
    }
    QuadList list;
    list.add(quads);
    Renderer &renderer = Renderer::current();
    auto material = std::make_shared<Material>();
    material->texture = renderer.createTarget(static_cast<int>(room.x), static_cast<int>(room.y));
    material->lit = material->castsShadow = false;
    material->transparent = true;
    renderer.drawQuads(list, material->texture.get());

    const Vec2 extent = room * (size / pixels);
    MeshData mesh = Mesh::quad(extent);
    for (MeshVertex &vertex : mesh.vertices)
        vertex.position.x += layout.size.x * (size / pixels) * (0.5f - align);
    picture_->setMesh(std::make_shared<Mesh>(mesh));
    picture_->setMaterial(0, material);
    picture_->setColor(color_);
}
