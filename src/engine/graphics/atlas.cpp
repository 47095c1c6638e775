#include "engine/graphics/atlas.h"

#include "base/files.h"
#include "base/log.h"

#include <sstream>

std::optional<Atlas::File> Atlas::loadFile(const std::string &textPath, PictureLoader loadPicture) {
    const auto text = Files::current().read(textPath);
    std::istringstream lines(text.value_or(""));
    std::string word, pictureName;
    float width = 0, height = 0;
    if (!(lines >> word >> pictureName >> width >> height) || word != "picture" || width <= 0 || height <= 0) {
        Log::error("cannot read the atlas " + textPath);
        return std::nullopt;
    }
    auto picture = loadPicture(textPath.substr(0, textPath.rfind('/') + 1) + pictureName);
    if (!picture)
        return std::nullopt;
    File file{std::move(*picture), {}};
    float x, y, w, h;
    AtlasSprite sprite;
    Vec4 &border = sprite.border;
    while (lines >> word >> x >> y >> w >> h >> border.x >> border.y >> border.z >> border.w) {
        sprite.uv = {x / width, y / height, w / width, h / height};
        sprite.size = {w, h};
        file.sprites[word] = sprite;
    }
    if (!lines.eof())
        Log::error("invalid line after \"" + word + "\" in the atlas " + textPath);
    return file;
}

Atlas::Atlas(std::string name, File file)
    : Atlas(std::move(name), Renderer::current().createTexture(std::move(file.picture), {.mipMaps = true})) {
    sprites_ = std::move(file.sprites);
}

std::shared_ptr<Atlas> Atlas::fromTexture(const std::string &name, TextureRef texture) {
    auto atlas = std::make_shared<Atlas>(name, std::move(texture));
    AtlasSprite whole;
    whole.size = {atlas->texture_->width(), atlas->texture_->height()};
    atlas->sprites_[name] = whole;
    return atlas;
}

const AtlasSprite *Atlas::find(std::string_view name) const {
    const auto found = sprites_.find(name);
    return found == sprites_.end() ? nullptr : &found->second;
}
