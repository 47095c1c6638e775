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
    isTextureOutdated_ = true;
    updateTexture();
}

void StageText::setColor(Color color) {
    color_ = color;
    if (renderer_)
        renderer_->setColor(color);
}

void StageText::onEnable() {
    if (isTextureOutdated_)
        updateTexture();
}

void StageText::onFrame() {
    if (fontsVersion_ != Fonts::current().version())
        updateTexture(); // the language may have changed, and with it the shapes of some characters
}

// Draws the text into a texture and shows it on a rectangle.
void StageText::updateTexture() {
    if (!isActiveAndEnabled())
        return; // onEnable does it later
    isTextureOutdated_ = false;
    if (!renderer_)
        renderer_ = component<MeshRenderer>();
    if (!renderer_)
        renderer_ = &object().add<MeshRenderer>();
    Fonts &fonts = Fonts::current();
    fontsVersion_ = fonts.version();
    TextStyle style;
    style.size = pixels;
    style.bold = bold;
    TextLayout layout;
    fonts.layOut(text_, style, {}, layout);
    const std::span<const PlacedGlyph> glyphs = fonts.renderGlyphs(layout, style, 1);
    const float margin = std::ceil(pixels / 5); // for soft edges and for letters that extend beyond the line
    const Vec2 textureSize = glm::ceil(layout.size) + margin * 2;
    renderer_->setEnabled(!glyphs.empty());
    if (!renderer_->enabled())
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
    material->texture = renderer.createTarget(static_cast<int>(textureSize.x), static_cast<int>(textureSize.y));
    material->lit = material->castsShadow = false;
    material->transparent = true;
    renderer.drawQuads(list, material->texture.get());

    const float unitsPerPixel = size / pixels;
    MeshData mesh = Mesh::quad(textureSize * unitsPerPixel);
    for (MeshVertex &vertex : mesh.vertices)
        vertex.position.x += layout.size.x * unitsPerPixel * (0.5f - align);
    renderer_->setMesh(std::make_shared<Mesh>(mesh));
    renderer_->setMaterial(0, material);
    renderer_->setColor(color_);
}
