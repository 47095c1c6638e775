#include "engine/platform/audio.h"
#include "engine/platform/resources.h"
#include "engine/scene/scene_files.h"
#include "engine/scene/world.h"

#include "base/files.h"
#include "base/replaceable.h"
#include "tests/support/temporary_storage.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <map>

namespace {

// Returns a WAV file with silence, or with a sound that becomes as loud as this and stays so. It has 8000 samples per second, of two bytes each.
std::string wavFile(double seconds = 0.5, int finalLevel = 0) {
    constexpr int kRisingSamples = 1000;
    const auto number = [](int value, int size) {
        std::string bytes;
        for (; size > 0; --size, value >>= 8)
            bytes += static_cast<char>(value & 255);
        return bytes;
    };
    std::string data;
    for (int i = 0; i < seconds * 8000; ++i)
        data += number(finalLevel * std::min(i, kRisingSamples) / kRisingSamples, 2);
    const int size = static_cast<int>(data.size());
    return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(8000, 4) +
           number(16000, 4) + number(2, 2) + number(16, 2) + "data" + number(size, 4) + data;
}

class AudioTest : public testing::Test {
protected:
    AudioTest() {
        Files::current().write(folder_ + "Voice/pon.wav", wavFile());
        Files::current().write(folder_ + "Voice/broken.wav", "RIFF, but not a sound");
        setenv("SDL_AUDIODRIVER", "missing", 1); // as without a sound device: a silent driver takes its place
        audio_.emplace();
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        Audio::setCurrent(&*audio_);
        source_ = &SceneObject::create("speaker").add<AudioSource>();
    }
    void runFrames(double seconds) {
        for (double remaining = seconds; remaining > 0.001; remaining -= 0.05)
            world_.step(0.05);
    }

    const TemporaryStorage storage_;
    const std::string &folder_ = storage_.path();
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
        Files::current().write(folder_ + "Voice/knock.wav" + take, wavFile());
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

// A jump between two samples can be heard as a click. SDL's driver "disk" writes all samples into a file, 16 bits for each of two channels.
TEST_F(AudioTest, NothingClicksWhenASoundIsCutOffOrTheDeviceChanges) {
    constexpr int kLevel = 12000, kMaxStep = 200;
    const std::string outputFile = folder_ + "output";
    Files::current().write(folder_ + "Voice/loud.wav", wavFile(10, kLevel));
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", outputFile.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "2", 1); // milliseconds for 1024 samples, which is much faster than real time
    for (int device = 0; device < 2; ++device) {
        audio_.reset();
        audio_.emplace();
        int soundId = 0;
        const AudioClipRef clip = audio_->clip("Voice/loud");
        for (int time = 0; time < 2; ++time) {
            audio_->stop(soundId);
            soundId = audio_->play(*clip, 1, /* loop */ false);
            const std::uintmax_t nextSize = std::filesystem::file_size(outputFile) + 40'000; // after a quarter of a second
            while (std::filesystem::file_size(outputFile) < nextSize)
                SDL_Delay(1);
        }
        const std::string output = Files::current().read(outputFile).value(); // until the device is closed, while the sound is loud
        int previous = 0, highest = 0, largestStep = 0;
        for (std::size_t i = 0; i + 4 <= output.size(); i += 4) {
            std::int16_t sample;
            std::memcpy(&sample, &output[i], sizeof sample);
            largestStep = std::max(largestStep, std::abs(sample - previous));
            highest = std::max<int>(highest, sample);
            previous = sample;
        }
        EXPECT_GT(highest, kLevel * 9 / 10);
        EXPECT_LT(largestStep, kMaxStep) << "device " << device;
    }
    setenv("SDL_AUDIODRIVER", "dummy", 1);
}

} // namespace
