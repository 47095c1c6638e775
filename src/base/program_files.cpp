#include "base/program_files.h"

#include <filesystem>

std::string programFolder() {
    std::error_code error;
    return (std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "").string();
}

std::string assetsFolder() {
    const std::string own = programFolder(), beside = own + "assets/";
    std::error_code error;
    return std::filesystem::exists(beside, error) ? beside : std::filesystem::path(own + ASSETS_FROM_PROGRAM).lexically_normal().string();
}
