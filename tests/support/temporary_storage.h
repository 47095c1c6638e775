// TemporaryStorage: the name of a folder for the player's files, which is deleted at the end.
#pragma once

#include <filesystem>
#include <string>
#include <unistd.h>

class TemporaryStorage {
public:
    TemporaryStorage() : path_(std::filesystem::temp_directory_path() / ("table-" + std::to_string(::getpid()) + "/")) {}
    ~TemporaryStorage() { std::filesystem::remove_all(path_); }
    std::string path() const { return path_.string(); }

private:
    std::filesystem::path path_;
};
