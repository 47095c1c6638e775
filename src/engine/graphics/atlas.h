// An atlas: many small pictures in one texture, found by name. Written by the asset tools as a picture with a text
// beside it: `picture FILE WIDTH HEIGHT`, then a line `NAME X Y WIDTH HEIGHT LEFT RIGHT TOP BOTTOM` per sprite.
#pragma once

#include "engine/graphics/renderer.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct AtlasSprite {
    Vec4 uv{0, 0, 1, 1};  // x, y, width, height as parts of the texture
    Vec2 size{0};         // in pixels
    Vec4 border{0};       // left, right, top, bottom: what a stretched sprite keeps unstretched
};

class Atlas {
public:
    using ReadPicture = std::optional<Picture> (*)(const std::string &path);
    using Sprites = std::map<std::string, AtlasSprite, std::less<>>;
    struct File {
        Picture picture;
        Sprites sprites;
    };
    // The text and the picture beside it; none, with the reason in the log, when either cannot be read. On any thread.
    static std::optional<File> read(const std::string &textPath, ReadPicture readPicture = &Picture::load);

    Atlas(std::string name, TextureRef texture) : name_(std::move(name)), texture_(std::move(texture)) {}
    Atlas(std::string name, File file);
    // A single picture as an atlas with one sprite of the atlas' own name.
    static std::shared_ptr<Atlas> ofTexture(const std::string &name, TextureRef texture);

    const std::string &name() const { return name_; }
    Texture *texture() const { return texture_.get(); }
    const AtlasSprite *find(std::string_view name) const;
    const Sprites &sprites() const { return sprites_; }

private:
    std::string name_;
    TextureRef texture_;
    Sprites sprites_;
};
