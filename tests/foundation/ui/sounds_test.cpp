// The table's sounds, and that whatever they ask for is there.
#include "foundation/ui/sound_manager.h"
#include "foundation/ui/user_setting.h"
#include "tests/foundation/ui/sounds_fixture.h"

#include <gmock/gmock.h>

namespace {

class TableSoundsTest : public SoundsTest {
protected:
    SoundManager &table() {
        SceneObject &object = SceneObject::create("Table");
        object.add<AudioSource>();
        SoundManager &sounds = object.add<SoundManager>();
        frames(1);
        return sounds;
    }
};

TEST_F(TableSoundsTest, EverySoundThatTheGameAsksForIsThere) {
    table();
    for (int track = 0; track <= static_cast<int>(BGMenum::Score); ++track)
        SceneObject::create("settings").add<UserSetting>().SetBGM(static_cast<BGMenum>(track));
    EXPECT_THAT(complaints_, testing::IsEmpty());
}

TEST_F(TableSoundsTest, TheTableIsSilentWhileEffectsAreOffOrAGameIsFedBack) {
    SoundManager &sounds = table();
    UserSettingSave &settings = SceneObject::create("settings").add<UserSetting>().setting();
    bool hurry = false;
    SoundManager::isFastForward = [&] { return hurry; };
    const auto coinSounds = [&] {
        sounds.component<AudioSource>()->stop();
        sounds.playTranCoin();
        return sounds.component<AudioSource>()->isPlaying();
    };
    EXPECT_TRUE(coinSounds());
    for (const int off : {0, 2}) {
        settings.sfx = off;
        EXPECT_FALSE(coinSounds());
        EXPECT_GT(sounds.playWind(0), 0.2f); // the next call waits for its length all the same
    }
    settings.sfx = 1;
    hurry = true;
    EXPECT_FALSE(coinSounds());
    SoundManager::isFastForward = nullptr;
    EXPECT_TRUE(coinSounds());
    sounds.isMute = true;
    EXPECT_FALSE(coinSounds());
}

TEST_F(SoundsTest, AfterTheDeviceWasLostTheMusicGoesOnAndClipsAreHeardAgain) {
    const auto play = [](const char *path) -> AudioSource & {
        AudioSource &source = SceneObject::create(path).add<AudioSource>();
        source.setClip(Audio::current().clip(path));
        source.loop = true;
        source.setVolume(0.5f);
        source.play();
        return source;
    };
    play("Sound/InGame");
    AudioSource &effect = play("Sound/Effect/coin");
    SDL_Event lost{.type = SDL_AUDIODEVICEREMOVED};
    lost.adevice.which = 2;
    SDL_PushEvent(&lost);
    Mix_AllocateChannels(0);         // nothing is heard any more
    for (const int heard : {0, 1}) { // the sound server starts again meanwhile
        audio_.update(2);
        effect.play();
        EXPECT_EQ(Mix_Playing(-1), heard);
    }
    EXPECT_TRUE(Mix_PlayingMusic());
    EXPECT_EQ(Mix_VolumeMusic(-1), MIX_MAX_VOLUME / 2);
}

TEST_F(SoundsTest, APausedClipPlaysToItsEnd) {
    AudioSource &source = SceneObject::create("source").add<AudioSource>();
    source.setClip(Audio::silentClip("second", 1));
    source.play();
    frames(10);
    source.pause();
    frames(20);
    EXPECT_FALSE(source.isPlaying());
    source.play();
    frames(8);
    EXPECT_TRUE(source.isPlaying());
    frames(4);
    EXPECT_FALSE(source.isPlaying());
}

} // namespace
