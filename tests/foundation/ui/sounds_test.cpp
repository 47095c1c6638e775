// The table's sounds, the general sound service, and that whatever they ask for is there.
#include "base/log.h"
#include "engine/platform/resources.h"
#include "engine/scene/scenes.h"
#include "foundation/ui/audio_manager.h"
#include "foundation/ui/sound_manager.h"
#include "foundation/ui/user_setting.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

class SoundsTest : public testing::Test {
protected:
    SoundsTest() {
        Audio::setCurrent(&audio_);
        resourcesBefore_ = Resources::setCurrent(&resources_);
        logBefore_ = Log::setSink([this](LogLevel level, std::string_view text) {
            if (level != LogLevel::Info)
                complaints_.emplace_back(text);
        });
    }
    ~SoundsTest() override {
        Log::setSink(logBefore_);
        Resources::setCurrent(resourcesBefore_);
    }
    void frames(int count) {
        for (int i = 0; i < count; ++i)
            world_.frame(0.05);
    }
    SoundManager &table() {
        SceneObject &object = SceneObject::create("Table");
        object.add<AudioSource>();
        SoundManager &sounds = object.add<SoundManager>();
        frames(1);
        return sounds;
    }

    const int silent_ = setenv("SDL_AUDIODRIVER", "dummy", 1); // a device that takes everything and plays nothing
    Resources resources_{{ASSETS "../build/baked/"}};
    Resources *resourcesBefore_;
    Log::Sink logBefore_;
    std::vector<std::string> complaints_;
    Audio audio_;
    World world_;
};

TEST_F(SoundsTest, EverySoundThatTheGameAsksForIsThere) {
    table();
    for (int track = 0; track <= static_cast<int>(BGMenum::Score); ++track)
        SceneObject::create("settings").add<UserSetting>().SetBGM(static_cast<BGMenum>(track));
    EXPECT_THAT(complaints_, testing::IsEmpty());
}

TEST_F(SoundsTest, TheTableIsSilentWhileEffectsAreOffOrAGameIsFedBack) {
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

TEST_F(SoundsTest, TheServiceKeepsOneInstanceAndOneEar) {
    Scenes &scenes = world_.addSystem<Scenes>(world_, [](const std::string &path) -> std::optional<std::string> {
        return path == "scenes/Hearing.xml" ? "<scene><object name='Ear' class='SoundListener'/></scene>" : "<scene/>";
    });
    AudioManager &first = SceneObject::create("first").add<AudioManager>();
    AudioManager &second = SceneObject::create("second").add<AudioManager>();
    EXPECT_EQ(AudioManager::Share, &first);
    EXPECT_FALSE(second.object().alive());
    EXPECT_EQ(first.name(), "AudioManager");
    EXPECT_EQ(first.object().childCount(), 8u);
    EXPECT_NE(first.component<SoundListener>(), nullptr);
    for (const bool hasOwn : {true, false}) { // a scene's own ear goes first
        scenes.load(hasOwn ? "Hearing" : "Deaf");
        frames(3);
        EXPECT_EQ(world_.findAll<SoundListener>().size(), 1u);
        EXPECT_EQ(first.component<SoundListener>() == nullptr, hasOwn);
    }
}

TEST_F(SoundsTest, MusicFadesAndEffectsTakeTurns) {
    AudioManager &manager = SceneObject::create("sounds").add<AudioManager>();
    AudioSource &music = *manager.object().child("BGM")->component<AudioSource>();
    int ended = 0;
    manager.Play_BGM("Voice/drawgame", true);
    manager.SetVolumn_BGM(0.5f);
    manager.SetBGMCallBack([&] { ++ended; });
    frames(60);
    EXPECT_TRUE(music.isPlaying());
    manager.start(manager.FadeoutMusic(1));
    frames(10);
    EXPECT_NEAR(music.volume(), 0.25f, 0.03f);
    EXPECT_EQ(ended, 0);
    frames(15);
    EXPECT_EQ(music.volume(), 0);
    EXPECT_FALSE(music.isPlaying());
    EXPECT_EQ(ended, 1);

    for (int i = 0; i < 8; ++i)
        manager.Play_SFX(i < 7 ? "Sound/Effect/coin" : "Sound/Effect/cancel");
    EXPECT_EQ(manager.object().child("SFX_0")->component<AudioSource>()->clip()->name(), "cancel");
    EXPECT_EQ(manager.object().child("SFX_6")->component<AudioSource>()->clip()->name(), "coin");
    manager.UnloadAll();
    EXPECT_EQ(manager.object().child("SFX_6")->component<AudioSource>()->clip(), nullptr);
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
