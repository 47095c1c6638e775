// The folders of the game's files. The program sets them at startup.
#pragma once

#include <string>
#include <string_view>

class ProjectPath {
public:
    static std::string GetPersistentDataPath(std::string_view fileName);
    static std::string GetPersistentDirectory();
    // The folder in which older versions of the game stored the same files on Android.
    static std::string GetPersistentDataPathforLegacyAndroid(std::string_view fileName);
    static std::string GetStreamingAssetsPath(std::string_view fileName);

    // `persistent` is writable and survives updates; `streaming` holds the read-only assets. Not thread-safe: call this before
    // other threads start.
    static void setFolders(std::string persistent, std::string streaming);
};
