#include "engine/graphics/atlas.h"

#include "base/files.h"
#include "base/log.h"
#include "tests/support/temporary_storage.h"

#include <gtest/gtest.h>

namespace {

// An atlas is a large picture with many small ones, the sprites. Its file has a line for each sprite: name, x, y, width, height and four
// borders.
TEST(AtlasTest, FindsSpritesByNameAndLogsInvalidFiles) {
    const TemporaryStorage storage;
    const std::string &folder = storage.path();
    int errors = 0;
    const Log::Sink previousSink = Log::setSink([&](LogLevel, std::string_view) { ++errors; });
    const auto load = [&](const char *text) {
        Files::current().write(folder + "test.atlas", text);
        return Atlas::loadFile(folder + "test.atlas");
    };
    ASSERT_TRUE(Picture(64, 32).savePng(folder + "test.png"));

    const auto atlas = load("picture test.png 64 32\nheart 0 0 32 32 0 0 0 0\nbox 32 16 32 16 4 5 6 7\n");
    ASSERT_TRUE(atlas && atlas->sprites.contains("box"));
    EXPECT_EQ(errors, 0);
    const AtlasSprite &box = atlas->sprites.at("box");
    EXPECT_EQ(box.uv, Vec4(0.5f, 0.5f, 0.5f, 0.5f)); // position and size as fractions of the picture
    EXPECT_EQ(box.size, Vec2(32, 16));
    EXPECT_EQ(box.border, Vec4(4, 5, 6, 7));

    for (const char *broken : {"", "picture test.png 0 0\n", "picture missing.png 64 32\n", "picture test.png 64 32\nheart 0 0 wide 32 0 0 0 0\n"}) {
        load(broken);
        EXPECT_EQ(std::exchange(errors, 0), 1) << broken;
    }
    EXPECT_FALSE(Atlas::loadFile(folder + "missing.atlas"));
    Log::setSink(previousSink);
}

} // namespace
