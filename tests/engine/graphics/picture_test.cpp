#include "engine/graphics/picture.h"

#include "base/files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

namespace {

TEST(PictureTest, SizeIsReadFromTheFilesBeginning) {
    const std::string assets = ASSETS "../build/baked/";
    for (const char *name : {"atlas/ui.png", "Table/Wood.jpg"}) {
        const auto whole = Picture::load(assets + name), size = Picture::sizeOf(assets + name);
        ASSERT_TRUE(whole && size) << name;
        EXPECT_EQ(std::pair(size->width, size->height), std::pair(whole->width, whole->height)) << name;
        EXPECT_TRUE(size->pixels.empty()) << name;
    }
    // Cut off before its size: what the picture library says about it counts.
    const std::string broken = testing::TempDir() + "broken-" + std::to_string(getpid()) + ".jpg";
    Files::current().write(broken, Files::current().read(assets + "Table/Wood.jpg")->substr(0, 20));
    EXPECT_FALSE(Picture::sizeOf(broken));
    std::filesystem::remove(broken);
}

} // namespace
