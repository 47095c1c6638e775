#include "engine/graphics/picture.h"

#include "base/files.h"
#include "engine/graphics/picture_size.h"
#include "tests/support/temporary_storage.h"

#include <gtest/gtest.h>

namespace {

TEST(PictureTest, LoadSizeAgreesWithTheLoadedPicture) {
    const std::string assets = ASSETS "../build/baked/";
    for (const char *name : {"atlas/ui.png", "Table/Wood.jpg"}) {
        const auto picture = Picture::load(assets + name), size = Picture::loadSize(assets + name);
        ASSERT_TRUE(picture && size) << name;
        EXPECT_EQ(std::pair(size->width, size->height), std::pair(picture->width, picture->height)) << name;
        EXPECT_TRUE(size->pixels.empty()) << name;
    }
    // If the size is missing, the whole file is loaded, and that fails.
    const TemporaryStorage storage;
    const std::string broken = storage.path() + "broken.jpg";
    Files::current().write(broken, Files::current().read(assets + "Table/Wood.jpg")->substr(0, 20));
    EXPECT_FALSE(Picture::loadSize(broken));
}

std::string fromHex(std::string_view digits) {
    std::string file;
    for (std::size_t i = 0; i < digits.size(); i += 2)
        file += static_cast<char>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
    return file;
}

TEST(PictureTest, DecodesAllFormatsAndRejectsPicturesThatAreTooLarge) {
    const TemporaryStorage storage;
    const std::string large = storage.path() + "large.png";
    const std::string files[] = {
        // GIF, and the three kinds of WebP.
        fromHex("47494638396103000200f00000ff000000000021f90400000000002c0000000003000200000202845f003b"),
        fromHex("524946463c000000574542505650382030000000d001009d012a0300020002003425a00274ba01f80003b000fef0c40bff20b96175c8d7"
                "ff203fe407fc80fff8f2000000"),
        fromHex("524946461c000000574542505650384c0f0000002f024000000710fd8ffe0722a2ff0100"),
        fromHex("524946464600000057454250565038580a00000010000000020000010000414c504807000000007f7f7f7f7f7f00565038201800000030"
                "01009d012a0300020002003425a400037000fefbdf9000"),
    };
    for (const std::string &file : files) {
        const auto size = PictureSize::parse(file);
        const auto picture = Picture::decode(file);
        ASSERT_TRUE(size && picture) << file.substr(0, 16);
        EXPECT_EQ(std::pair(size->width, size->height), std::pair(3, 2)) << file.substr(0, 16);
        EXPECT_EQ(std::pair(picture->width, picture->height), std::pair(3, 2)) << file.substr(0, 16);
        for (std::size_t length = 0; length < file.size(); ++length)
            PictureSize::parse(std::string_view(file).substr(0, length)); // must not read beyond the end of an incomplete file
    }
    for (const int width : {2048, 2049}) {
        ASSERT_TRUE(Picture(width, 1).savePng(large));
        EXPECT_EQ(Picture::decode(*Files::current().read(large)).has_value(), width == 2048) << width;
    }
    // A small size in another chunk, after the first eight bytes of the PNG file, must not hide the real header behind it.
    const std::string disguised = Files::current().read(large)->insert(8, fromHex("0000000d707256740000000a0000000a000000000000000000"));
    EXPECT_FALSE(PictureSize::parse(disguised));
    EXPECT_FALSE(Picture::decode("<svg xmlns='http://www.w3.org/2000/svg' width='90000' height='90000'/>"));
}

} // namespace
