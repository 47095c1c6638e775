// Files in memory instead of on the disk.
#pragma once

#include "base/files.h"

#include <map>

class MemoryFiles : public Files {
public:
    std::optional<std::string> read(const std::string &path) const override {
        const auto file = contents.find(path);
        return file == contents.end() ? std::nullopt : std::optional(file->second);
    }
    bool write(const std::string &path, std::string_view content) override {
        ++writeCount;
        if (!isFull)
            contents[path] = content;
        return !isFull;
    }
    bool writeWithoutSync(const std::string &path, std::string_view content) override { return write(path, content); }
    bool exists(const std::string &path) const override { return contents.contains(path); }
    bool move(const std::string &from, const std::string &to) override {
        if (isFull || !exists(from))
            return false;
        contents[to] = std::move(contents[from]);
        contents.erase(from);
        return true;
    }

    std::map<std::string, std::string> contents; // of each file, by its path
    bool isFull = false;
    int writeCount = 0; // includes failed attempts
};
