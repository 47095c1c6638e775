// ResourceSupplies: the pictures and sounds that a scene's files name, got ready while the scene before it still runs.
// Other threads read and unpack the files; textures are made on the main thread, one after the other.
#pragma once

#include "engine/graphics/atlas.h"
#include "engine/platform/audio.h"
#include "engine/scene/scenes.h"

#include <mutex>
#include <set>

class Resources;

class ResourceSupplies : public SceneSupplies {
public:
    explicit ResourceSupplies(Resources &resources);
    void read(const std::string &word) override;
    bool finishOne() override;

private:
    struct Item {
        std::string name;
        std::optional<Picture> picture;
        std::optional<Atlas::File> atlas;
        AudioClipRef clip;
    };
    bool isNew(const std::string &word);
    void add(Item item);
    Resources &resources_;
    std::map<std::string, std::string> chosen_; // when the load began
    const bool hasSound_;
    std::mutex mutex_;
    std::set<std::string> here_; // when the load began, or read since
    std::vector<Item> waiting_; // seldom more than one: reading takes longer than making a texture
    std::vector<std::shared_ptr<const void>> made_; // held until the scene's own objects hold them
};
