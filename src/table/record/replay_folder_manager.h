// Replay_Folder_Manager: manages the files of the player's saved replays. Each variant has its own folder with space for 50.
#pragma once

#include "rules/tile.h"

#include <string>
#include <vector>

class Replay_Folder_Manager {
public:
    static constexpr int max_replay_capacity = 50;

    static bool Check_File(MJ_TYPE mjtype);    // returns whether there is space for another replay
    static void Check_File();                  // logs the names of the replays of four variants
    static int replayCount(MJ_TYPE variant);
    static bool Warning_limit(MJ_TYPE mjtype); // returns whether the folder is nearly full
    // Returns the full paths, newest first. Before that, it moves replays from the folder that earlier builds used.
    static std::vector<std::string> Get_Replay_file_List(const std::string &mjtype);
    static void Delete_File(const std::string &filepath);
    static std::string Replay_FilePath(const std::string &filename);
};
