#include "table/record/replay_folder_manager.h"

#include "base/files.h"
#include "foundation/core/project_path.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

// The player is warned from 40 replays on. The name of a replay begins with its time, so the highest one is the newest.
TEST(ReplayFolderManager, HasSpaceForFiftyReplaysAndListsTheNewestFirst) {
    const std::string folder = (std::filesystem::temp_directory_path() / ("replays-" + std::to_string(::getpid()))).string() + "/";
    ProjectPath::setFolders(folder, folder);
    for (int saved = 0; saved <= 50; ++saved) {
        EXPECT_EQ(Replay_Folder_Manager::Warning_limit(MJ_TYPE::TW16), saved >= 40) << saved;
        EXPECT_EQ(Replay_Folder_Manager::Check_File(MJ_TYPE::TW16), saved < 50) << saved;
        Files::current().write(Replay_Folder_Manager::Replay_FilePath("TW16/" + std::to_string(1000 + saved)), "a replay");
    }
    EXPECT_TRUE(Replay_Folder_Manager::Check_File(MJ_TYPE::CANTON)); // each variant has its own folder
    const std::vector<std::string> list = Replay_Folder_Manager::Get_Replay_file_List("TW16");
    ASSERT_EQ(list.size(), 51u);
    EXPECT_TRUE(list.front().ends_with("/1050") && list.back().ends_with("/1000"));
    Replay_Folder_Manager::Delete_File(list.front());
    EXPECT_EQ(Replay_Folder_Manager::Get_Replay_file_List("TW16").size(), 50u);
    std::filesystem::remove_all(folder);
}

} // namespace
