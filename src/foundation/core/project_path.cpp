#include "foundation/core/project_path.h"

#include "foundation/core/build_settings.h"

namespace {

struct Folders {
    std::string persistent = ".", streaming = ".";
};

Folders &folders() {
    static Folders folders;
    return folders;
}

std::string filePath(std::string folder, std::string_view fileName) {
    return folder.append("/").append(fileName);
}

} // namespace

void ProjectPath::setFolders(std::string persistent, std::string streaming) {
    folders() = {std::move(persistent), std::move(streaming)};
}

std::string ProjectPath::GetPersistentDirectory() {
    return folders().persistent;
}

std::string ProjectPath::GetPersistentDataPath(std::string_view fileName) {
    return filePath(folders().persistent, fileName);
}

std::string ProjectPath::GetStreamingAssetsPath(std::string_view fileName) {
    return filePath(folders().streaming, fileName);
}

std::string ProjectPath::GetPersistentDataPathforLegacyAndroid(std::string_view fileName) {
    return filePath("/data/user/0/" + BuildSettings::current().text("app.package") + "/files", fileName);
}
