#include "engine/platform/audio.h"
#include "engine/platform/resources.h"
#include "engine/scene/scene_files.h"
#include "engine/scene/world.h"

#include "base/files.h"
#include "base/replaceable.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <unistd.h>

namespace {

// Returns a WAV file with half a second of silence: 8000 samples per second of two bytes each.
std::string silentWav() {
    constexpr std::uint32_t kDataSize = 8000;
    const auto number = [](std::uint32_t value, int size) {
        std::string bytes;
        for (; size > 0; --size, value >>= 8)
            bytes += static_cast<char>(value & 255);
        return bytes;
    };
    return "RIFF" + number(36 + kDataSize, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(8000, 4) +
           number(16000, 4) + number(2, 2) + number(16, 2) + "data" + number(kDataSize, 4) + std::string(kDataSize, '\0');
}

class AudioTest : public testing::Test {
protected:
    AudioTest() {
        Files::current().write(folder_ + "Voice/pon.wav", silentWav());
        Files::current().write(folder_ + "Voice/broken.wav", "RIFF, but not a sound");
        setenv("SDL_AUDIODRIVER", "missing", 1); // as without a sound device: a silent driver takes its place
        audio_.emplace();
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        Audio::setCurrent(&*audio_);
        source_ = &SceneObject::create("speaker").add<AudioSource>();
    }
    ~AudioTest() override { std::filesystem::remove_all(folder_); }
    void runFrames(double seconds) {
        for (double remaining = seconds; remaining > 0.001; remaining -= 0.05)
            world_.step(0.05);
    }

    const std::string folder_ = testing::TempDir() + "audio-" + std::to_string(getpid()) + "/";
    Resources resources_{{folder_}};
    ScopedReplacement<Resources> resourcesReplacement_{resources_};
    std::optional<Audio> audio_;
    World world_;
    AudioSource *source_;
};

TEST_F(AudioTest, SceneFilesSetTheClipAndCopiesKeepIt) {
    SceneFiles files([](const std::string &) { return std::nullopt; });
    auto scene = files.parse("<scene><object class='AudioSource' clip='Voice/pon' muted='true'/></scene>", "test");
    EXPECT_EQ(scene.errors, std::vector<std::string>());
    const AudioSource &copy = *SceneObject::createCopy(*scene.objects.at(0)).component<AudioSource>();
    EXPECT_EQ(copy.clip(), audio_->clip("Voice/pon"));
    EXPECT_TRUE(copy.clip() && copy.muted());
}

// The game waits for some sounds, such as a spoken word. This one is half a second long. The fixture has no sound device, so a silent driver
// plays it.
TEST_F(AudioTest, SoundsTakeAsLongWithoutASoundDevice) {
    const AudioClipRef clip = audio_->clip("Voice/pon");
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->name(), "pon");
    EXPECT_NEAR(clip->seconds(), 0.5, 0.01);
    source_->setClip(clip);
    source_->play();
    runFrames(0.4);
    EXPECT_TRUE(source_->isPlaying());
    source_->pause();
    runFrames(1);
    EXPECT_FALSE(source_->isPlaying());
    source_->play(); // continues where it stopped
    EXPECT_TRUE(source_->isPlaying());
    runFrames(0.2);
    EXPECT_FALSE(source_->isPlaying());

    source_->loop = true;
    source_->play();
    runFrames(2);
    EXPECT_TRUE(source_->isPlaying());
    source_->object().setActive(false);
    EXPECT_FALSE(source_->isPlaying());
}

// The first sound ends during a very long frame, so its source does not know that yet. The next sound already uses the same channel.
// Mix_Playing(-1) returns how many channels play.
TEST_F(AudioTest, StoppingAFinishedSoundDoesNotStopTheNextOne) {
    const AudioClipRef clip = audio_->clip("Voice/pon");
    source_->setClip(clip);
    source_->play();
    for (int i = 0; i < 500 && Mix_Playing(-1) > 0; ++i)
        SDL_Delay(10);
    AudioSource &next = SceneObject::create("next").add<AudioSource>();
    next.setClip(clip);
    next.play();
    next.playOneShot(clip);
    source_->stop();
    EXPECT_EQ(Mix_Playing(-1), 2) << "both new sounds should continue";
    next.stop(); // does not apply to playOneShot()
    EXPECT_EQ(Mix_Playing(-1), 1);
}

// A sound can have several recordings, the takes, in files whose names end in a number. One of them is chosen at random.
// The test ends when all three have been played, and one of them five times.
TEST_F(AudioTest, NeverPlaysTheSameTakeOfASoundTwiceInARow) {
    for (const char *take : {"", "2", "3"})
        Files::current().write(folder_ + "Voice/knock.wav" + take, silentWav());
    std::map<Mix_Chunk *, int> playCounts;
    for (Mix_Chunk *previous = nullptr; playCounts.size() < 3 || playCounts[previous] < 5;) {
        Mix_HaltChannel(-1);
        source_->playOneShot(audio_->clip("Voice/knock"));
        Mix_Chunk *take = Mix_GetChunk(0);
        ASSERT_NE(take, previous);
        ++playCounts[take];
        previous = take;
    }
}

TEST_F(AudioTest, MissingAndDamagedFilesAreSilent) {
    for (const char *path : {"Voice/none", "Voice/broken", "../Voice/pon"}) { // the last one is outside of the folder with the sounds
        const AudioClipRef clip = audio_->clip(path);
        EXPECT_FALSE(clip) << path;
        source_->setClip(clip);
        source_->play();
        source_->playOneShot(clip);
        EXPECT_FALSE(source_->isPlaying());
    }
}

} // namespace
