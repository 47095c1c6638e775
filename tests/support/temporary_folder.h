// TemporaryFolder: an empty folder in which the game stores its files during one test.
#pragma once

#include "foundation/core/project_path.h"
#include "tests/support/temporary_storage.h"

#include <fstream>

struct TemporaryFolder {
    const TemporaryStorage storage;
    const std::filesystem::path path = storage.path();
    TemporaryFolder() { ProjectPath::setFolders(storage.path(), ""); }
    ~TemporaryFolder() { ProjectPath::setFolders("", ""); }
    // Creates a file that contains its own name.
    void addFile(const std::string &name) const {
        std::filesystem::create_directories((path / name).parent_path());
        std::ofstream(path / name) << name;
    }
};
