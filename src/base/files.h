// Whole-file access to the device's storage. Paths are UTF-8 with "/" between folders.
// A write puts the new file beside the old one, flushes it and renames it over: a kill or a full disk
// leaves either the old file or the new one, never a piece of either. What is made here belongs to its owner alone:
// nobody else who uses the device reads a player's data.
#pragma once

#include "base/replaceable.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Files : public Replaceable<Files> {
public:
    static constexpr std::string_view kUnfinished = ".tmp"; // ends the names of files that a kill may leave behind

    virtual ~Files() = default;

    virtual std::optional<std::string> read(const std::string &path) const;
    // Makes missing folders. False: the reason is in the log and the old file is untouched.
    virtual bool write(const std::string &path, std::string_view content);
    // The same without waiting for the disk: for what is written while somebody plays and can be had again. A kill of the
    // program loses nothing; a power cut may leave the old file.
    virtual bool writeOften(const std::string &path, std::string_view content);
    virtual bool exists(const std::string &path) const;
    virtual bool remove(const std::string &path);
    virtual bool move(const std::string &from, const std::string &to);
    virtual bool createFolder(const std::string &path);
    // For a file that a library writes: makes it if it is missing, and leaves it to its owner.
    virtual bool makePrivate(const std::string &path);
    // Whether the device lets us write into a folder at all: a full disk does.
    virtual bool mayWrite(const std::string &folder) const;
    // Bytes that may still be written to the disk where the path lies; endless where it does not say.
    virtual std::uint64_t bytesFree(const std::string &path) const;
    // Names of the files directly in a folder, in alphabetical order; no folders and nothing unfinished.
    virtual std::vector<std::string> list(const std::string &folder) const;

private:
    bool replaceFile(const std::string &path, std::string_view content, bool waits);
};

// A file name made of cipher text may hold "/": such a name is used with a safe character in its place.
std::string safeFileName(std::string name);
