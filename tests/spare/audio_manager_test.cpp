#include "engine/scene/scene_loader.h"
#include "foundation/ui/user_setting.h"
#include "spare/audio_manager.h"
#include "tests/foundation/ui/sounds_fixture.h"

namespace {

TEST_F(SoundsTest, TheServiceKeepsOneInstanceAndOneEar) {
    SceneLoader &scenes = world_.addSystem<SceneLoader>(world_, [](const std::string &path) -> std::optional<std::string> {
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

} // namespace
