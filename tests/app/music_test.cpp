#include "app/game.h"
#include "foundation/ui/user_setting.h"

#include <gtest/gtest.h>

#include <filesystem>

// A player may think longer than the piece lasts.
TEST(Music, goesOnAfterItsEnd) {
    GameChoice choice;
    choice.seed = 1;
    choice.storage = testing::TempDir() + "music-" + std::to_string(::getpid()) + "/";
    choice.options.picture = GameOptions::None;
    {
        Game game(choice);
        AudioSource &music = *UserSetting::Share->BGM;
        UserSetting::Share->BGM_Mute(true);
        music.setClip(Audio::silentClip("short", 2));
        UserSetting::Share->BGM_Mute(false);
        for (int frame = 0; frame < 60; ++frame)
            game.loop().step(0.05);
        EXPECT_TRUE(music.isPlaying());
    }
    std::filesystem::remove_all(choice.storage);
}
