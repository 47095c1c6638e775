// Reads and writes whole files. Paths are UTF-8 with "/" between folders.
//
// Writing is atomic: the content goes to a temporary file, which then replaces the old file. If the program is killed or the
// disk is full, the file has either its old content or the new one. New files and folders are accessible only to their
// owner, so that other users of the device cannot read a player's data.
#pragma once

#include "base/replaceable.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Files : public Replaceable<Files> {
public:
    static constexpr std::string_view kTemporaryExtension = ".tmp"; // such files remain if the program is killed while writing

    virtual ~Files() = default;

    virtual std::optional<std::string> read(const std::string &path) const;
    // Creates missing folders. If writing fails, logs the reason, leaves the old file unchanged and returns false.
    virtual bool write(const std::string &path, std::string_view content);
    // Like write(), but does not wait until the content is on the disk, because that could interrupt the game. If the program
    // is killed, nothing is lost; after a power failure the file may have its old content.
    virtual bool writeWithoutSync(const std::string &path, std::string_view content);
    virtual bool exists(const std::string &path) const;
    virtual bool remove(const std::string &path);
    virtual bool move(const std::string &from, const std::string &to);
    virtual bool createFolder(const std::string &path);
    // Makes a file accessible only to its owner, and creates the file if it is missing. For files that a library writes.
    virtual bool restrictToOwner(const std::string &path);
    // Whether we have permission to write into a folder. This is also true if the disk is full.
    virtual bool isWritable(const std::string &folder) const;
    // Free space on the disk that contains the path, or the highest number if the disk does not report it.
    virtual std::uint64_t availableBytes(const std::string &path) const;
    // Names of the files directly in a folder, in alphabetical order, without subfolders and temporary files.
    virtual std::vector<std::string> list(const std::string &folder) const;

private:
    bool replaceFile(const std::string &path, std::string_view content, bool waitForDisk);
};

// Replaces "/", which encrypted file names may contain, with "_".
std::string safeFileName(std::string name);
