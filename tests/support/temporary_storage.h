// TemporaryStorage: a new, empty folder, which is deleted at the end. Its name contains characters that have a meaning in addresses, formats
// or commands, because the player's folders can have any name.
#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>

#include <stdlib.h>

class TemporaryStorage {
public:
    TemporaryStorage() {
        std::string folder = std::filesystem::temp_directory_path() / "korvane 麻將 #1 50%41-XXXXXX"; // mkdtemp replaces each X
        if (!::mkdtemp(folder.data()))
            throw std::runtime_error("cannot create the folder " + folder);
        path_ = folder + "/";
    }
    ~TemporaryStorage() { std::filesystem::remove_all(path_); }
    TemporaryStorage(const TemporaryStorage &) = delete;

    const std::string &path() const { return path_; } // ends in "/"

private:
    std::string path_;
};
