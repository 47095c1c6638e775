#include "base/program_files.h"

#include <filesystem>

std::string programFolder() {
    std::error_code error;
    return (std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "").string();
}

std::string assetsFolder() {
    const std::string program = programFolder(), published = program + "assets/";
    std::error_code error;
    if (std::filesystem::exists(published, error))
        return published;
    return std::filesystem::path(program + ASSETS_FROM_PROGRAM).lexically_normal().string(); // the build sets this relative path
}
