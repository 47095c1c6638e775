// FileExtension: whole folders at once. Links are left alone: they may lead anywhere.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

class FileExtension {
public:
    using Path = std::filesystem::path;
    using Predicate = std::function<bool(const Path &file)>; // none: every file

    static void RemoveAllEmptySubDirectories(const Path &path);
    // False: the target lies in the source, and nothing was copied. A file that cannot be copied throws.
    static bool CopyAll(const Path &source, const Path &target, const Predicate &predicate = nullptr);
    static std::vector<Path> GetAllFiles(const Path &source, const Predicate &predicate = nullptr);
    // What follows the parent's name, from the "/" on; none for a path outside it.
    static std::optional<std::string> RelativePath(const Path &path, const Path &parent);
};
