// Atlas: many small pictures (sprites) in one texture, found by name. The asset tools write it as a picture and a text file.
#pragma once

#include "engine/graphics/renderer.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct AtlasSprite {
    Vec4 uv{0, 0, 1, 1}; // x, y, width, height as fractions of the texture
    Vec2 size{0};        // in pixels
    Vec4 border{0};      // left, right, top, bottom: the edges that keep their size when the sprite is stretched
};

class Atlas {
public:
    using PictureLoader = std::optional<Picture> (*)(const std::string &path);
    using Sprites = std::map<std::string, AtlasSprite, std::less<>>;
    struct File {
        Picture picture;
        Sprites sprites;
    };
    // Loads the text file and the picture that it names. If either cannot be read, logs the reason and returns nullopt. Can
    // run on any thread.
    static std::optional<File> loadFile(const std::string &textPath, PictureLoader loadPicture = &Picture::load);

    Atlas(std::string name, TextureRef texture) : name_(std::move(name)), texture_(std::move(texture)) {}
    Atlas(std::string name, File file);
    // Creates an atlas whose only sprite is the whole texture. The sprite has the same name as the atlas.
    static std::shared_ptr<Atlas> fromTexture(const std::string &name, TextureRef texture);

    const std::string &name() const { return name_; }
    Texture *texture() const { return texture_.get(); }
    // Returns nullptr if there is no such sprite.
    const AtlasSprite *find(std::string_view name) const;
    const Sprites &sprites() const { return sprites_; }

private:
    std::string name_;
    TextureRef texture_;
    Sprites sprites_;
};
