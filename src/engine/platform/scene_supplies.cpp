#include "engine/platform/scene_supplies.h"

#include "engine/platform/resources.h"

ResourceSupplies::ResourceSupplies(Resources &resources)
    : resources_(resources), hasSound_(Audio::current().isOpen()), here_(resources.picturesThatStay()) {
    for (const auto &[name, choice] : resources.choices)
        chosen_[name] = choice();
}

bool ResourceSupplies::isNew(const std::string &word) {
    const std::lock_guard lock(mutex_);
    return here_.insert(word).second;
}

void ResourceSupplies::read(const std::string &name) {
    const auto chosen = chosen_.find(name);
    const std::string &word = chosen == chosen_.end() ? name : chosen->second;
    if (unwanted)
        return;
    if (word.ends_with('/')) {
        for (const std::string &path : resources_.list(word.substr(0, word.size() - 1)))
            read(path);
    } else if (!isNew(word)) {
        return;
    } else if (const auto text = resources_.find("atlas/" + word, {".atlas"})) {
        if (auto atlas = Atlas::read(*text)) {
            atlas->picture.readyForTexture(true);
            add({word, {}, std::move(atlas), {}});
        }
    } else if (const auto file = resources_.find(word, {".png", ".jpg"})) {
        if (auto picture = Picture::load(*file)) {
            picture->readyForTexture(true);
            add({word, std::move(picture), {}, {}});
        }
    } else if (hasSound_ && resources_.find(word, {".wav"})) {
        add({word, {}, {}, Audio::read(word)});
    }
}

void ResourceSupplies::add(Item item) {
    const std::lock_guard lock(mutex_);
    waiting_.push_back(std::move(item));
}

bool ResourceSupplies::finishOne() {
    Item item;
    {
        const std::lock_guard lock(mutex_);
        if (waiting_.empty())
            return false;
        item = std::move(waiting_.back());
        waiting_.pop_back();
    }
    if (item.atlas) {
        const auto atlas = std::make_shared<Atlas>(item.name, std::move(*item.atlas));
        resources_.keep(atlas);
        made_.push_back(atlas);
    } else if (item.picture) {
        const TextureRef texture = Renderer::current().createTexture(std::move(*item.picture), {.mipMaps = true});
        resources_.keep(item.name, texture);
        made_.push_back(texture);
    } else {
        Audio::current().keep(item.name, std::move(item.clip));
    }
    return true;
}
