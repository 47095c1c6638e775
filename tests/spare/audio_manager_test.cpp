#include "engine/scene/scene_loader.h"
#include "foundation/ui/user_setting.h"
#include "spare/audio_manager.h"
#include "tests/foundation/ui/sounds_fixture.h"

namespace {

TEST_F(SoundsTest, ThereIsOneManagerAndOneListener) {
    SceneLoader &scenes = world_.addSystem<SceneLoader>(world_, [](const std::string &path) -> std::optional<std::string> {
        return path == "scenes/WithListener.xml" ? "<scene><object name='Listener' class='SoundListener'/></scene>" : "<scene/>";
    });
    AudioManager &first = SceneObject::create("first").add<AudioManager>();
    AudioManager &second = SceneObject::create("second").add<AudioManager>();
    EXPECT_EQ(AudioManager::Share, &first);
    EXPECT_FALSE(second.object().alive());
    EXPECT_EQ(first.name(), "AudioManager");
    EXPECT_EQ(first.object().childCount(), 8u);
    EXPECT_NE(first.component<SoundListener>(), nullptr);
    for (const bool hasListener : {true, false}) { // the scene's listener replaces the one of the manager
        scenes.load(hasListener ? "WithListener" : "WithoutListener");
        runFrames(3);
        EXPECT_EQ(world_.findAll<SoundListener>().size(), 1u);
        EXPECT_EQ(first.component<SoundListener>() == nullptr, hasListener);
    }
}

// There are seven channels for effects, so the eighth effect uses the first one again. runFrames(10) takes half a second.
TEST_F(SoundsTest, FadesMusicAndAlternatesEffectChannels) {
    AudioManager &manager = SceneObject::create("sounds").add<AudioManager>();
    AudioSource &music = *manager.object().child("BGM")->component<AudioSource>();
    int endCount = 0;
    manager.Play_BGM("Voice/drawgame", true);
    manager.SetVolumn_BGM(0.5f);
    manager.SetBGMCallBack([&] { ++endCount; });
    runFrames(60);
    EXPECT_TRUE(music.isPlaying());
    manager.start(manager.FadeoutMusic(1));
    runFrames(10);
    EXPECT_NEAR(music.volume(), 0.25f, 0.03f);
    EXPECT_EQ(endCount, 0);
    runFrames(15);
    EXPECT_EQ(music.volume(), 0);
    EXPECT_FALSE(music.isPlaying());
    EXPECT_EQ(endCount, 1);

    for (int i = 0; i < 8; ++i)
        manager.Play_SFX(i < 7 ? "Sound/Effect/coin" : "Sound/Effect/cancel");
    EXPECT_EQ(manager.object().child("SFX_0")->component<AudioSource>()->clip()->name(), "cancel");
    EXPECT_EQ(manager.object().child("SFX_6")->component<AudioSource>()->clip()->name(), "coin");
    manager.UnloadAll();
    EXPECT_EQ(manager.object().child("SFX_6")->component<AudioSource>()->clip(), nullptr);
}

} // namespace
