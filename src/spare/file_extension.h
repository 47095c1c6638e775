// FileExtension: copies, lists and cleans whole folders. Symbolic links are skipped, because they can lead out of the folder.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

class FileExtension {
public:
    using Path = std::filesystem::path;
    using Predicate = std::function<bool(const Path &file)>; // an empty one accepts every file

    static void RemoveAllEmptySubDirectories(const Path &path);
    // Returns false and copies nothing if the target is inside the source. Throws if a file cannot be copied.
    static bool CopyAll(const Path &source, const Path &target, const Predicate &predicate = nullptr);
    static std::vector<Path> GetAllFiles(const Path &source, const Predicate &predicate = nullptr);
    // Returns the part of the path after the parent, beginning with "/", or nothing if the path is outside the parent.
    static std::optional<std::string> RelativePath(const Path &path, const Path &parent);
};
