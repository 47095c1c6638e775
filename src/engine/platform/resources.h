// Resources: what the game brings along, found by path without extension ("Sound/InGame", "atlas/ui") in the
// read-only folders, the first one that has it. What is missing is none; a path never leaves the folders.
#pragma once

#include "base/replaceable.h"
#include "engine/graphics/atlas.h"
#include "engine/graphics/renderer.h"

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

class Resources : public Replaceable<Resources> {
public:
    // Names that stand in a scene's `needs` for what the player has chosen.
    using Choices = std::map<std::string, std::string (*)()>;
    explicit Resources(std::vector<std::string> folders = {}, Choices choices = {}) : choices(std::move(choices)), folders_(std::move(folders)) {}
    const Choices choices;

    // A file of one of these endings; none when there is none. An ending of "" takes the path as it stands.
    std::optional<std::string> find(std::string_view path, std::initializer_list<const char *> endings) const;
    std::optional<std::string> text(std::string_view path) const; // .txt, .tsv, .xml or the exact name
    // The paths, without extension, of all files below a folder.
    std::vector<std::string> list(std::string_view folder) const;

    Atlas::ReadPicture readPicture = &Picture::load;
    // Kept once loaded, as long as they are shown or there is room.
    TextureRef texture(const std::string &path, bool repeats = false);
    std::shared_ptr<Atlas> atlas(const std::string &name);
    void forgetPictures(); // the renderer they belong to goes
    // For who loads ahead: the pictures that stay once there is room for more, and what was made.
    std::set<std::string> picturesThatStay();
    void keep(const std::string &path, TextureRef texture);
    void keep(std::shared_ptr<Atlas> atlas);

private:
    void makeRoom();

    std::vector<std::string> folders_;
    std::map<std::string, TextureRef, std::less<>> textures_;
    std::map<std::string, std::shared_ptr<Atlas>, std::less<>> atlases_;
};
