// Audio: clips by resource path, and the sources that play them. Without a sound device everything works the same,
// in silence. Short sounds (.wav) lie in memory and mix freely; music (.ogg) is read while it plays, so that it starts
// at once and needs no room, and one piece of it plays at a time. A device that goes, with its cable or the system's
// sound server, is opened anew, and the music goes on where it would be by now.
//
// What is heard all the time has several takes (.wav, .wav2, .wav3 …), and no take is heard twice running.
#pragma once

#include "base/random.h"
#include "base/replaceable.h"
#include "engine/scene/component.h"

#include <SDL_events.h>
#include <SDL_mixer.h>

#include <array>
#include <atomic>
#include <memory>
#include <string>
#include <vector>

// A missing one is none, and playing none is silent.
class AudioClip {
public:
    ~AudioClip();
    const std::string &name() const { return name_; }
    double seconds() const { return seconds_; }

private:
    friend class Audio;
    void release();
    void readTakes(const std::string &path);
    Mix_Chunk *nextTake(Random &random);
    std::string name_;
    std::vector<Mix_Chunk *> takes_;
    std::size_t take_ = 0; // the last one
    std::string music_;    // its file
    double seconds_ = 0;   // of the longest take
};
using AudioClipRef = std::shared_ptr<AudioClip>;

class Audio : public Replaceable<Audio> {
public:
    Audio(); // opens the device if there is one
    ~Audio();
    bool isOpen() const { return open_; }
    void frame(double seconds); // since the last one

    // "Sound/InGame": kept once loaded.
    AudioClipRef clip(const std::string &path);
    // For who loads ahead: a short sound, read on any thread, and what was made of it.
    static AudioClipRef read(const std::string &path);
    void keep(const std::string &path, AudioClipRef clip);
    // Its memory is free once nobody holds the clip any more.
    void forget(const AudioClipRef &clip);
    // Makes a clip without a file: tests need its length only.
    static AudioClipRef silentClip(std::string name, double seconds);

    // Starts a clip and returns the start's number, or 0; the sources change it under that number. A sound that is
    // over has none any more, whoever plays in its place.
    int play(AudioClip &clip, float volume, bool loop);
    void stop(int start);
    void setVolume(int start, float volume);
    void setPaused(int start, bool paused);

private:
    void open();
    void close();
    void openAnew();
    static int SDLCALL notice(void *audio, SDL_Event *event); // in any thread
    bool startPiece(std::string file, int repeats, double position);
    bool isMusic(int start) const { return start > 0 && start == music_; }
    int channelOf(int start) const; // or -1

    static constexpr std::size_t kChannels = 32;
    std::array<int, kChannels> sounds_{}; // the latest start on each channel
    int music_ = 0, starts_ = 0;
    struct {
        std::string file;
        int repeats = 0;
        Mix_Music *music = nullptr;
    } piece_; // the latest one
    SeededRandom takes_{0};
    bool open_ = false, isSilent_ = false; // silence has taken the device's place
    std::atomic<bool> isLost_ = false;     // the device
    std::atomic<bool> isAnyLost_ = false;  // a device, perhaps this one
    std::atomic<bool> isBack_ = false;     // the player, in the window
    std::atomic<double> waited_ = 0;       // seconds since the device was opened or lost
    std::vector<std::pair<std::string, AudioClipRef>> clips_;
};

// Plays one clip of its own, and any number of others over it.
class AudioSource : public Component {
public:
    AudioClipRef clip() const { return clip_; }
    void setClip(AudioClipRef clip); // stops the old one
    float volume() const { return volume_; }
    void setVolume(float volume);
    bool muted() const { return muted_; }
    void setMuted(bool muted);
    bool loop = false;

    void play(); // from the start
    void pause();
    void stop();
    bool isPlaying() const;
    void playOneShot(const AudioClipRef &clip, float volume = 1);

    void onDisable() override { stop(); }

private:
    void apply();
    AudioClipRef clip_;
    float volume_ = 1;
    bool muted_ = false, playing_ = false, paused_ = false;
    int start_ = 0; // its number at Audio
    double endsAt_ = 0; // running time of the world; what is left to play while it pauses
};
