// TemporaryFolder: an empty folder in which the game stores its files during one test.
#pragma once

#include "foundation/core/project_path.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

struct TemporaryFolder {
    const std::filesystem::path path = std::filesystem::temp_directory_path() / ("own-" + std::to_string(::getpid()));
    TemporaryFolder() {
        std::filesystem::create_directories(path);
        ProjectPath::setFolders(path.string() + "/", "");
    }
    ~TemporaryFolder() {
        ProjectPath::setFolders("", "");
        std::filesystem::remove_all(path);
    }
    // Creates a file that contains its own name.
    void addFile(const std::string &name) const {
        std::filesystem::create_directories((path / name).parent_path());
        std::ofstream(path / name) << name;
    }
};
