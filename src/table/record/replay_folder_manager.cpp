#include "table/record/replay_folder_manager.h"

#include "base/enum_names.h"
#include "base/files.h"
#include "foundation/core/alt_debug.h"
#include "foundation/core/project_path.h"

#include <algorithm>
#include <functional>

using AltDebug::Debug;

int Replay_Folder_Manager::replayCount(MJ_TYPE variant) {
    const std::string folder = Replay_FilePath(toText(variant));
    Files::current().createFolder(folder);
    return static_cast<int>(Files::current().list(folder).size());
}

bool Replay_Folder_Manager::Check_File(MJ_TYPE mjtype) {
    return replayCount(mjtype) < max_replay_capacity;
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
    return replayCount(mjtype) >= max_replay_capacity - 10;
}

// Returns the paths of the replays of a variant. Replays that an earlier build has saved in another folder are moved first.
std::vector<std::string> Replay_Folder_Manager::Get_Replay_file_List(const std::string &mjtype) {
    Files &files = Files::current();
    const std::string folder = Replay_FilePath(mjtype) + "/", oldFolder = ProjectPath::GetPersistentDataPathforLegacyAndroid(mjtype) + "/";
    files.createFolder(folder);
    if (oldFolder != folder)
        for (const std::string &name : files.list(oldFolder))
            if (!files.exists(folder + name))
                files.move(oldFolder + name, folder + name);
    std::vector<std::string> paths;
    for (const std::string &name : files.list(folder))
        paths.push_back(folder + name);
    std::ranges::sort(paths, std::greater()); // newest first, because the names begin with the date
    return paths;
}

void Replay_Folder_Manager::Delete_File(const std::string &filepath) {
    if (Files::current().exists(filepath))
        Files::current().remove(filepath);
}

std::string Replay_Folder_Manager::Replay_FilePath(const std::string &filename) {
    return ProjectPath::GetPersistentDataPath(filename);
}
