#include "engine/graphics/picture.h"

#include "base/files.h"
#include "engine/graphics/picture_extent.h"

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

std::string bytes(std::string_view digits) {
    std::string file;
    for (std::size_t i = 0; i < digits.size(); i += 2)
        file += static_cast<char>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
    return file;
}

TEST(PictureTest, APictureFromElsewhereSaysFirstHowLargeItIs) {
    const std::string folder = testing::TempDir(), wide = folder + "wide-" + std::to_string(getpid()) + ".png";
    const std::string files[] = {
        // GIF, and WebP in its three kinds.
        bytes("47494638396103000200f00000ff000000000021f90400000000002c0000000003000200000202845f003b"),
        bytes("524946463c000000574542505650382030000000d001009d012a0300020002003425a00274ba01f80003b000fef0c40bff20b96175c8d7"
              "ff203fe407fc80fff8f2000000"),
        bytes("524946461c000000574542505650384c0f0000002f024000000710fd8ffe0722a2ff0100"),
        bytes("524946464600000057454250565038580a00000010000000020000010000414c504807000000007f7f7f7f7f7f00565038201800000030"
              "01009d012a0300020002003425a400037000fefbdf9000"),
    };
    for (const std::string &file : files) {
        const auto extent = PictureExtent::read(file);
        const auto picture = Picture::decode(file);
        ASSERT_TRUE(extent && picture) << file.substr(0, 16);
        EXPECT_EQ(std::pair(extent->width, extent->height), std::pair(3, 2)) << file.substr(0, 16);
        EXPECT_EQ(std::pair(picture->width, picture->height), std::pair(3, 2)) << file.substr(0, 16);
        for (std::size_t length = 0; length < file.size(); ++length)
            PictureExtent::read(std::string_view(file).substr(0, length));
    }
    for (const int width : {2048, 2049}) {
        ASSERT_TRUE(Picture(width, 1).savePng(wide));
        EXPECT_EQ(Picture::decode(*Files::current().read(wide)).has_value(), width == 2048) << width;
    }
    // A part of another kind says that it is small, and the head comes after it.
    const std::string hidden = Files::current().read(wide)->insert(8, bytes("0000000d707256740000000a0000000a000000000000000000"));
    EXPECT_FALSE(PictureExtent::read(hidden));
    EXPECT_FALSE(Picture::decode("<svg xmlns='http://www.w3.org/2000/svg' width='90000' height='90000'/>"));
    std::filesystem::remove(wide);
}

} // namespace
