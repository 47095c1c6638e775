// Where the game keeps its files. The engine says at start which folders the device gives us.
#pragma once

#include <string>
#include <string_view>

class ProjectPath {
public:
    static std::string GetPersistentDataPath(std::string_view fileName);
    static std::string GetPersistentDirectory();
    // Where an older build kept the same files on Android.
    static std::string GetPersistentDataPathforLegacyAndroid(std::string_view fileName);
    static std::string GetStreamingAssetsPath(std::string_view fileName);

    // `persistent` is writable and survives updates, `streaming` is read only. Set before any other thread runs.
    static void setFolders(std::string persistent, std::string streaming);
};
