// Replay_Folder_Manager: the files of the hands that the player kept, one folder for each variant, with room for 50.
#pragma once

#include "rules/tile.h"

#include <string>
#include <vector>

class Replay_Folder_Manager {
public:
    static constexpr int max_replay_capacity = 50;

    static bool Check_File(MJ_TYPE mjtype);    // there is room for one more
    static void Check_File();                  // writes into the log what is kept
    static bool Warning_limit(MJ_TYPE mjtype); // it will soon be full
    // Full paths. Files that an older build kept elsewhere are fetched first.
    static std::vector<std::string> Get_Replay_file_List(const std::string &mjtype);
    static void Delete_File(const std::string &filepath);
    static std::string Replay_FilePath(const std::string &filename);
};
