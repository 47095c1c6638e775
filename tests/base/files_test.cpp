#include "base/files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace {

class FilesTest : public testing::Test {
protected:
    std::string folder_ = testing::TempDir() + "korvane_files_" + std::to_string(getpid()) + "/";
    Files files_;
    ~FilesTest() override { std::filesystem::remove_all(folder_); }
};

TEST_F(FilesTest, ReplacesAFileWholeAndMakesItsFolder) {
    const std::string path = folder_ + "saves/player";
    EXPECT_FALSE(files_.read(path));
    ASSERT_TRUE(files_.write(path, "first, and longer"));
    ASSERT_TRUE(files_.write(path, std::string("a\0b", 3)));
    EXPECT_EQ(files_.read(path), std::string("a\0b", 3));
    EXPECT_EQ(files_.list(folder_ + "saves"), std::vector<std::string>{"player"});
}

TEST_F(FilesTest, AFailingWriteKeepsTheOldFile) {
    const std::string path = folder_ + "save";
    ASSERT_TRUE(files_.write(path, "old"));
    // Something that cannot be opened for writing stands where the new file would be put.
    std::filesystem::create_directory(path + ".tmp");
    EXPECT_FALSE(files_.write(path, "new"));
    EXPECT_EQ(files_.read(path), "old");
}

} // namespace
