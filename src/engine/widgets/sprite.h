// Sprite: a picture of an atlas, by name. One with borders is stretched between them; fill shows a part of it.
// TextureWidget: a whole texture, such as a photograph or what a camera draws.
#pragma once

#include "engine/graphics/atlas.h"
#include "engine/widgets/widget.h"

class Sprite : public Widget {
public:
    enum class Fill { Horizontal, Vertical };

    const std::string &atlasName() const { return atlasName_; }
    void setAtlasName(const std::string &name);
    void setAtlas(std::shared_ptr<Atlas> atlas);
    const std::shared_ptr<Atlas> &atlas() const;
    const std::string &spriteName() const { return spriteName_; }
    void setSpriteName(const std::string &name);
    bool hasSprite(std::string_view name) const;
    // Shows the sprite whose name has this ending too ("_pressed"), while there is one. False when there is none.
    bool setState(const std::string &ending);
    // Takes the size of its picture.
    void makePixelPerfect();

    float fillAmount() const { return fill_; }
    void setFillAmount(float amount);
    Fill fillDirection() const { return fillDirection_; }
    void setFillDirection(Fill direction);
    bool mirrored() const { return mirrored_; }
    void setMirrored(bool mirrored);

protected:
    void build(std::vector<WidgetQuad> &quads) override;

private:
    void pictureChanged();
    const AtlasSprite *picture() const;
    void buildFilled(const AtlasSprite &sprite, std::vector<WidgetQuad> &quads) const;
    void buildInNine(const AtlasSprite &sprite, Vec2 low, Vec2 high, std::vector<WidgetQuad> &quads) const;

    std::string atlasName_ = "ui", spriteName_, state_;
    mutable std::shared_ptr<Atlas> atlas_;
    float fill_ = 1;
    Fill fillDirection_ = Fill::Horizontal;
    bool mirrored_ = false;
};

class TextureWidget : public Widget {
public:
    TextureRef texture() const { return texture_; }
    void setTexture(TextureRef texture); // ends the tie to a path
    const std::string &path() const { return path_; }
    // Held while it is shown only: such pictures are large.
    void setPath(const std::string &path);
    Vec4 part{0, 0, 1, 1}; // of the texture
    // Keeps the picture's proportions: as much of its middle as fills the widget.
    bool covers() const { return covers_; }
    void setCovers(bool covers);

    void onEnable() override;
    void onDisable() override;

protected:
    void build(std::vector<WidgetQuad> &quads) override;

private:
    void take(TextureRef texture);
    TextureRef texture_;
    std::string path_;
    bool covers_ = false;
};

ENUM_NAMES(Sprite::Fill, Horizontal, Vertical)
