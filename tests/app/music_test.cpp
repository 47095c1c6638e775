#include "app/game.h"
#include "foundation/ui/user_setting.h"
#include "tests/support/temporary_storage.h"

#include <gtest/gtest.h>

// The background music must not stop while the player thinks.
TEST(Music, StartsAgainAtItsEnd) {
    const TemporaryStorage storage;
    LaunchOptions launch;
    launch.seed = 1;
    launch.storage = storage.path();
    launch.options.output = GameOptions::Headless;
    Game game(launch);
    AudioSource &music = *UserSetting::Share->BGM;
    UserSetting::Share->BGM_Mute(true);
    music.setClip(Audio::silentClip("short", 2));
    UserSetting::Share->BGM_Mute(false);
    for (int frame = 0; frame < 60; ++frame)
        game.loop().step(0.05); // 3 seconds in all, and the music takes 2
    EXPECT_TRUE(music.isPlaying());
}
