#include "engine/graphics/atlas.h"

#include "base/files.h"
#include "base/log.h"

#include <sstream>

std::optional<Atlas::File> Atlas::read(const std::string &textPath, ReadPicture readPicture) {
    const auto text = Files::current().read(textPath);
    std::istringstream lines(text.value_or(""));
    std::string word, pictureName;
    float width = 0, height = 0;
    if (!(lines >> word >> pictureName >> width >> height) || word != "picture" || width <= 0 || height <= 0) {
        Log::error("no atlas in " + textPath);
        return std::nullopt;
    }
    auto picture = readPicture(textPath.substr(0, textPath.rfind('/') + 1) + pictureName);
    if (!picture)
        return std::nullopt;
    File file{std::move(*picture), {}};
    float x, y, w, h;
    for (AtlasSprite sprite; lines >> word >> x >> y >> w >> h >> sprite.border.x >> sprite.border.y >> sprite.border.z >> sprite.border.w;) {
        sprite.uv = {x / width, y / height, w / width, h / height};
        sprite.size = {w, h};
        file.sprites[word] = sprite;
    }
    if (!lines.eof())
        Log::error("a broken line behind \"" + word + "\" in " + textPath);
    return file;
}

Atlas::Atlas(std::string name, File file)
    : Atlas(std::move(name), Renderer::current().createTexture(std::move(file.picture), {.mipMaps = true})) {
    sprites_ = std::move(file.sprites);
}

std::shared_ptr<Atlas> Atlas::ofTexture(const std::string &name, TextureRef texture) {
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
