#include "engine/graphics/atlas.h"

#include "base/files.h"
#include "base/log.h"

#include <sstream>

std::shared_ptr<Atlas> Atlas::load(const std::string &name, const std::string &textPath) {
    const auto text = Files::current().read(textPath);
    std::istringstream lines(text.value_or(""));
    std::string word, file;
    float width = 0, height = 0;
    if (!(lines >> word >> file >> width >> height) || word != "picture" || width <= 0 || height <= 0) {
        Log::error("no atlas in " + textPath);
        return nullptr;
    }
    const auto picture = Picture::load(textPath.substr(0, textPath.rfind('/') + 1) + file);
    if (!picture)
        return nullptr;
    auto atlas = std::make_shared<Atlas>(name, Renderer::current().createTexture(*picture, {.mipMaps = true}));
    float x, y, w, h;
    for (AtlasSprite sprite; lines >> word >> x >> y >> w >> h >> sprite.border.x >> sprite.border.y >> sprite.border.z >> sprite.border.w;) {
        sprite.uv = {x / width, y / height, w / width, h / height};
        sprite.size = {w, h};
        atlas->sprites_[word] = sprite;
    }
    if (!lines.eof())
        Log::error("a broken line behind \"" + word + "\" in " + textPath);
    return atlas;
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
