#include "engine/widgets/sprite.h"

#include "engine/platform/resources.h"
#include "engine/scene/scene_file.h"

#include <algorithm>

SCENE_PROPERTY(Sprite, atlas, &Sprite::atlasName, &Sprite::setAtlasName)
SCENE_PROPERTY(Sprite, sprite, &Sprite::spriteName, &Sprite::setSpriteName)
SCENE_PROPERTY(Sprite, fill, &Sprite::fillAmount, &Sprite::setFillAmount)
SCENE_PROPERTY(Sprite, fillDirection, &Sprite::fillDirection, &Sprite::setFillDirection)
SCENE_PROPERTY(Sprite, mirrored, &Sprite::mirrored, &Sprite::setMirrored)
SCENE_PROPERTY(Sprite, size, &Widget::size, &Widget::setSize)
SCENE_ELEMENT("sprite", "Sprite")
SCENE_PROPERTY(TextureWidget, texture, &TextureWidget::path, &TextureWidget::setPath)
SCENE_PROPERTY(TextureWidget, size, &Widget::size, &Widget::setSize)
SCENE_ELEMENT("picture", "TextureWidget")

void Sprite::setAtlasName(const std::string &name) {
    if (name == atlasName_)
        return;
    atlasName_ = name;
    atlas_ = nullptr;
    changed();
}

void Sprite::setAtlas(std::shared_ptr<Atlas> atlas) {
    atlasName_ = atlas ? atlas->name() : std::string();
    atlas_ = std::move(atlas);
    changed();
}

const std::shared_ptr<Atlas> &Sprite::atlas() const {
    if (!atlas_ && !atlasName_.empty())
        atlas_ = Resources::current().atlas(atlasName_);
    return atlas_;
}

void Sprite::setSpriteName(const std::string &name) {
    if (name == spriteName_)
        return;
    spriteName_ = name;
    changed();
}

bool Sprite::hasSprite(std::string_view name) const {
    return atlas() && atlas()->find(name);
}

void Sprite::makePixelPerfect() {
    if (const AtlasSprite *sprite = atlas() ? atlas()->find(spriteName_) : nullptr)
        setSize(sprite->size);
}

void Sprite::setFillAmount(float amount) {
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (amount != fill_)
        changed();
    fill_ = amount;
}

void Sprite::setFillDirection(Fill direction) {
    fillDirection_ = direction;
    changed();
}

void Sprite::setMirrored(bool mirrored) {
    if (mirrored != mirrored_)
        changed();
    mirrored_ = mirrored;
}

void Sprite::build(std::vector<WidgetQuad> &quads) {
    const AtlasSprite *sprite = atlas() ? atlas()->find(spriteName_) : nullptr;
    if (!sprite || fill_ <= 0)
        return;
    const Color tint = color().withAlpha(1);
    Texture *texture = atlas()->texture();
    Vec2 low = this->low(), high = this->high();
    Vec4 uv = sprite->uv;
    if (sprite->border == Vec4(0)) {
        if (fillDirection_ == Fill::Horizontal) {
            high.x = glm::mix(low.x, high.x, fill_);
            uv.z *= fill_;
        } else {
            high.y = glm::mix(low.y, high.y, fill_);
            uv.y += uv.w * (1 - fill_);
            uv.w *= fill_;
        }
        if (mirrored_)
            uv = {uv.x + uv.z, uv.y, -uv.z, uv.w};
        quads.push_back(WidgetQuad::rectangle(texture, low, high, uv, tint));
        return;
    }
    // Nine parts: the corners keep their size, unless the widget is smaller than both together.
    (fillDirection_ == Fill::Horizontal ? high.x : high.y) =
        fillDirection_ == Fill::Horizontal ? glm::mix(low.x, high.x, fill_) : glm::mix(low.y, high.y, fill_);
    const Vec4 border = sprite->border;
    const float shrink = std::min({1.0f, (high.x - low.x) / std::max(border.x + border.y, 1.0f), (high.y - low.y) / std::max(border.z + border.w, 1.0f)});
    const float xs[] = {low.x, low.x + border.x * shrink, high.x - border.y * shrink, high.x};
    const float ys[] = {high.y, high.y - border.z * shrink, low.y + border.w * shrink, low.y};
    const Vec2 pixel = Vec2(uv.z, uv.w) / sprite->size;
    const float us[] = {uv.x, uv.x + border.x * pixel.x, uv.x + uv.z - border.y * pixel.x, uv.x + uv.z};
    const float vs[] = {uv.y, uv.y + border.z * pixel.y, uv.y + uv.w - border.w * pixel.y, uv.y + uv.w};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (xs[column + 1] > xs[column] && ys[row] > ys[row + 1])
                quads.push_back(WidgetQuad::rectangle(texture, {xs[column], ys[row + 1]}, {xs[column + 1], ys[row]},
                                                      {us[column], vs[row], us[column + 1] - us[column], vs[row + 1] - vs[row]}, tint));
}

void TextureWidget::setTexture(TextureRef texture) {
    texture_ = std::move(texture);
    changed();
}

void TextureWidget::setPath(const std::string &path) {
    path_ = path;
    setTexture(Resources::current().texture(path));
}

void TextureWidget::build(std::vector<WidgetQuad> &quads) {
    if (texture_)
        quads.push_back(WidgetQuad::rectangle(texture_.get(), low(), high(), part, color().withAlpha(1)));
}
