#include "table/record/replay_folder_manager.h"

#include "base/enum_names.h"
#include "base/files.h"
#include "foundation/core/alt_debug.h"
#include "foundation/core/project_path.h"

#include <algorithm>
#include <functional>

using AltDebug::Debug;

namespace {

int filesOf(MJ_TYPE variant) {
    const std::string folder = Replay_Folder_Manager::Replay_FilePath(enumForm(variant));
    Files::current().createFolder(folder);
    return static_cast<int>(Files::current().list(folder).size());
}

} // namespace

bool Replay_Folder_Manager::Check_File(MJ_TYPE mjtype) {
    return filesOf(mjtype) < max_replay_capacity;
}

void Replay_Folder_Manager::Check_File() {
    for (const char *folder : {"Korvane", "CANTON", "TAIWAN", "TW16"}) {
        const std::vector<std::string> names = Files::current().list(Replay_FilePath(folder));
        Debug::Log(folder);
        for (const std::string &name : names)
            Debug::Log(name);
        Debug::Log("Count:", names.size());
    }
}

bool Replay_Folder_Manager::Warning_limit(MJ_TYPE mjtype) {
    return filesOf(mjtype) >= max_replay_capacity - 10;
}

std::vector<std::string> Replay_Folder_Manager::Get_Replay_file_List(const std::string &mjtype) {
    Files &files = Files::current();
    const std::string folder = Replay_FilePath(mjtype) + "/", older = ProjectPath::GetPersistentDataPathforLegacyAndroid(mjtype) + "/";
    files.createFolder(folder);
    if (older != folder)
        for (const std::string &name : files.list(older))
            if (!files.exists(folder + name))
                files.move(older + name, folder + name);
    std::vector<std::string> paths;
    for (const std::string &name : files.list(folder))
        paths.push_back(folder + name);
    std::ranges::sort(paths, std::greater()); // their names begin with the date: the newest first
    return paths;
}

void Replay_Folder_Manager::Delete_File(const std::string &filepath) {
    if (Files::current().exists(filepath))
        Files::current().remove(filepath);
}

std::string Replay_Folder_Manager::Replay_FilePath(const std::string &filename) {
    return ProjectPath::GetPersistentDataPath(filename);
}
