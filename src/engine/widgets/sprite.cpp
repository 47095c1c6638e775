#include "engine/widgets/sprite.h"

#include "engine/platform/resources.h"
#include "engine/scene/scene_file.h"

#include <algorithm>
#include <cmath>

SCENE_PROPERTY(Sprite, atlas, &Sprite::atlasName, &Sprite::setAtlasName)
SCENE_PROPERTY(Sprite, sprite, &Sprite::spriteName, &Sprite::setSpriteName)
SCENE_PROPERTY(Sprite, fill, &Sprite::fillAmount, &Sprite::setFillAmount)
SCENE_PROPERTY(Sprite, fillDirection, &Sprite::fillDirection, &Sprite::setFillDirection)
SCENE_PROPERTY(Sprite, mirrored, &Sprite::mirrored, &Sprite::setMirrored)
SCENE_PROPERTY(Sprite, size, &Widget::size, &Widget::setSize)
SCENE_ELEMENT("sprite", "Sprite")
SCENE_PROPERTY(TextureWidget, texture, &TextureWidget::path, &TextureWidget::setPath)
SCENE_PROPERTY(TextureWidget, covers, &TextureWidget::covers, &TextureWidget::setCovers)
SCENE_PROPERTY(TextureWidget, size, &Widget::size, &Widget::setSize)
SCENE_ELEMENT("picture", "TextureWidget")

void Sprite::setAtlasName(const std::string &name) {
    if (name == atlasName_)
        return;
    atlasName_ = name;
    atlas_ = nullptr;
    pictureChanged();
}

void Sprite::setAtlas(std::shared_ptr<Atlas> atlas) {
    atlasName_ = atlas ? atlas->name() : std::string();
    atlas_ = std::move(atlas);
    pictureChanged();
}

void Sprite::pictureChanged() {
    if (size() == Vec2(0))
        makePixelPerfect();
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
    pictureChanged();
}

bool Sprite::hasSprite(std::string_view name) const {
    return atlas() && atlas()->find(name);
}

bool Sprite::setState(const std::string &ending) {
    if (ending != state_)
        changed();
    state_ = ending;
    return ending.empty() || hasSprite(spriteName_ + ending);
}

const AtlasSprite *Sprite::picture() const {
    if (!atlas())
        return nullptr;
    const AtlasSprite *own = state_.empty() ? nullptr : atlas()->find(spriteName_ + state_);
    return own ? own : atlas()->find(spriteName_);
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
    const AtlasSprite *sprite = picture();
    if (!sprite || fill_ <= 0)
        return;
    buildFilled(*sprite, quads);
    if (mirrored_)
        for (WidgetQuad &quad : quads)
            for (Vec2 &corner : quad.corners)
                corner.x = low().x + high().x - corner.x;
}

void Sprite::buildFilled(const AtlasSprite &sprite, std::vector<WidgetQuad> &quads) const {
    const int axis = fillDirection_ == Fill::Horizontal ? 0 : 1;
    Vec2 high = this->high();
    high[axis] = glm::mix(low()[axis], high[axis], fill_);
    if (sprite.border != Vec4(0)) {
        buildInNine(sprite, low(), high, quads);
        return;
    }
    Vec4 uv = sprite.uv;
    uv[axis + 2] *= fill_;
    if (axis == 1)
        uv.y += sprite.uv.w - uv.w; // it fills from below
    quads.push_back(WidgetQuad::rectangle(atlas()->texture(), low(), high, uv, color().withAlpha(1)));
}

// The corners keep their size, unless there is less room than for both together; what lies between them is stretched.
void Sprite::buildInNine(const AtlasSprite &sprite, Vec2 low, Vec2 high, std::vector<WidgetQuad> &quads) const {
    struct Strip {
        float from, to;   // on the canvas
        float uv, length; // in the texture
    };
    const Vec4 border = sprite.border;
    const Vec2 room = high - low, pixel = Vec2(sprite.uv.z, sprite.uv.w) / sprite.size;
    const float shrink = std::min({1.0f, room.x / std::max(border.x + border.y, 1.0f), room.y / std::max(border.z + border.w, 1.0f)});
    const auto strips = [&](float from, float to, float first, float last, float uv, float pixels, float size) {
        const float direction = to > from ? 1.0f : -1.0f;
        const float a = from + direction * first * shrink, b = to - direction * last * shrink;
        // The middle is never squeezed: where there is less room than picture, a part of it shows.
        const float middle = pixels - first - last, shown = std::min(middle, std::max(std::abs(b - a), 1.0f));
        return std::array<Strip, 3>{{{from, a, uv, first * size},
                                     {a, b, uv + (first + (middle - shown) / 2) * size, shown * size},
                                     {b, to, uv + (pixels - last) * size, last * size}}};
    };
    for (const Strip &y : strips(high.y, low.y, border.z, border.w, sprite.uv.y, sprite.size.y, pixel.y))
        for (const Strip &x : strips(low.x, high.x, border.x, border.y, sprite.uv.x, sprite.size.x, pixel.x))
            if (x.to > x.from && y.from > y.to)
                quads.push_back(WidgetQuad::rectangle(atlas()->texture(), {x.from, y.to}, {x.to, y.from}, {x.uv, y.uv, x.length, y.length},
                                                      color().withAlpha(1)));
}

void TextureWidget::setTexture(TextureRef texture) {
    path_.clear();
    take(std::move(texture));
}

void TextureWidget::take(TextureRef texture) {
    texture_ = std::move(texture);
    if (texture_ && size() == Vec2(0))
        setSize({texture_->width(), texture_->height()});
    changed();
}

void TextureWidget::setPath(const std::string &path) {
    path_ = path;
    take(isActiveAndEnabled() ? Resources::current().texture(path) : nullptr);
}

void TextureWidget::onEnable() {
    if (!path_.empty())
        take(Resources::current().texture(path_));
    Widget::onEnable();
}

void TextureWidget::onDisable() {
    if (!path_.empty())
        take(nullptr);
    Widget::onDisable();
}

void TextureWidget::setCovers(bool covers) {
    covers_ = covers;
    changed();
}

void TextureWidget::build(std::vector<WidgetQuad> &quads) {
    if (!texture_ || width() <= 0 || height() <= 0)
        return;
    Vec4 uv = part;
    if (covers_) {
        const Vec2 pixels(static_cast<float>(texture_->width()) * part.z, static_cast<float>(texture_->height()) * part.w);
        const Vec2 shown = size() * std::min(pixels.x / width(), pixels.y / height()) / pixels;
        uv = {part.x + part.z * (1 - shown.x) / 2, part.y + part.w * (1 - shown.y) / 2, part.z * shown.x, part.w * shown.y};
    }
    quads.push_back(WidgetQuad::rectangle(texture_.get(), low(), high(), uv, color().withAlpha(1)));
}
