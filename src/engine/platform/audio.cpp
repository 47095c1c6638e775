#include "engine/platform/audio.h"

#include "base/log.h"
#include "engine/platform/resources.h"
#include "engine/scene/scene_class.h"
#include "engine/scene/world.h"

#include <SDL.h>

#include <algorithm>
#include <mutex>
#include <shared_mutex>

template <>
struct FieldText<AudioClipRef> {
    static bool read(std::string_view path, AudioClipRef &clip) {
        clip = Audio::current().clip(std::string(path));
        return true; // a missing one is silent
    }
};

SCENE_FIELDS(AudioSource, loop)
SCENE_PROPERTY(AudioSource, volume, &AudioSource::volume, &AudioSource::setVolume)
SCENE_PROPERTY(AudioSource, muted, &AudioSource::muted, &AudioSource::setMuted)
SCENE_PROPERTY(AudioSource, clip, &AudioSource::clip, &AudioSource::setClip)

namespace {

constexpr int kRate = 44100;
constexpr double kPatience = 3; // seconds that a sound server has to start again

std::shared_mutex reading; // other threads do, and need an open device

// Whatever the device is, clips keep the form in which they were read.
bool openDevice() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        if (Mix_OpenAudioDevice(kRate, AUDIO_S16SYS, 2, 1024, nullptr, 0) == 0)
            return true;
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    return false;
}

int mixerVolume(float volume) {
    return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME + 0.5f);
}

} // namespace

AudioClip::~AudioClip() {
    release();
}

void AudioClip::release() {
    for (Mix_Chunk *take : std::exchange(takes_, {}))
        Mix_FreeChunk(take);
}

void AudioClip::readTakes(const std::string &path) {
    std::string ending = ".wav";
    for (int next = 2; const auto file = Resources::current().find(path, {ending.c_str()}); ending = ".wav" + std::to_string(next++))
        if (Mix_Chunk *take = Mix_LoadWAV(file->c_str())) {
            takes_.push_back(take);
            seconds_ = std::max(seconds_, static_cast<double>(take->alen) / (kRate * 4));
        }
}

Mix_Chunk *AudioClip::nextTake(Random &random) {
    take_ = (take_ + static_cast<std::size_t>(random.range(1, static_cast<int>(takes_.size())))) % takes_.size();
    return takes_[take_];
}

Audio::Audio() {
    // The library looks at the processor when first asked, and answers wrongly who asks meanwhile in another thread: a
    // window that opens while sounds are read would leave the game without them.
    SDL_HasSSE2();
    open();
}

Audio::~Audio() {
    for (const auto &[path, clip] : clips_)
        if (clip)
            clip->release(); // whoever still holds it: the device goes
    close();
    retire(this);
}

int Audio::notice(void *self, SDL_Event *event) {
    Audio &audio = *static_cast<Audio *>(self);
    if (event->type == SDL_AUDIODEVICEREMOVED && !event->adevice.iscapture) {
        audio.waited_ = 0;
        (event->adevice.which != 0 ? audio.isLost_ : audio.isAnyLost_) = true;
    } else if (event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
        audio.isBack_ = true;
    }
    return 0;
}

void Audio::open() {
    open_ = openDevice();
    isSilent_ = !open_;
    if (isSilent_) {
        Log::warning(std::string("no sound: ") + SDL_GetError());
        // Silence takes the device's place: clips still have their lengths, and sources play to their ends.
        SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
        open_ = openDevice();
        SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    }
    if (open_)
        Mix_AllocateChannels(kChannels);
    isLost_ = false;
    waited_ = 0;
    SDL_AddEventWatch(notice, this);
}

void Audio::close() {
    SDL_DelEventWatch(notice, this);
    if (piece_.music)
        Mix_FreeMusic(std::exchange(piece_.music, nullptr));
    if (open_) {
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
}

// The library does not tell of a new device while none is there: whoever has started a sound server comes back to the
// window, and it is tried then. Some releases do not tell either which device has gone: they go on with another one
// themselves, as long as there is one.
void Audio::frame(double seconds) {
    waited_ += seconds;
    if (isAnyLost_.exchange(false) && SDL_GetNumAudioDevices(false) == 0)
        isLost_ = true;
    const bool isBack = isBack_.exchange(false);
    if ((isLost_ || (isSilent_ && isBack)) && waited_ > kPatience)
        openAnew();
}

void Audio::openAnew() {
    const std::unique_lock nobodyReads(reading);
    const bool isPlaying = Mix_PlayingMusic(), isPaused = Mix_PausedMusic();
    const int volume = Mix_VolumeMusic(-1);
    const double position = isPlaying ? Mix_GetMusicPosition(piece_.music) : 0;
    close();
    open();
    Mix_VolumeMusic(volume);
    if (isPlaying && startPiece(piece_.file, piece_.repeats, position) && isPaused)
        Mix_PauseMusic();
}

AudioClipRef Audio::read(const std::string &path) {
    const auto file = Resources::current().find(path, {".ogg", ".wav"});
    if (!file) {
        Log::warning("there is no sound " + path);
        return nullptr;
    }
    const std::shared_lock whileOpen(reading);
    AudioClipRef clip = silentClip(path.substr(path.rfind('/') + 1), 0);
    if (file->ends_with(".ogg")) {
        if (Mix_Music *music = Mix_LoadMUS(file->c_str())) {
            clip->music_ = *file;
            clip->seconds_ = Mix_MusicDuration(music);
            Mix_FreeMusic(music);
        }
    } else {
        clip->readTakes(path);
    }
    if (!clip->music_.empty() || !clip->takes_.empty())
        return clip;
    Log::warning("cannot read the sound " + path + ": " + Mix_GetError());
    return nullptr;
}

AudioClipRef Audio::clip(const std::string &path) {
    for (const auto &[known, clip] : clips_)
        if (known == path)
            return clip;
    AudioClipRef clip = open_ ? read(path) : nullptr;
    clips_.emplace_back(path, clip);
    return clip;
}

void Audio::keep(const std::string &path, AudioClipRef clip) {
    if (std::none_of(clips_.begin(), clips_.end(), [&](const auto &known) { return known.first == path; }))
        clips_.emplace_back(path, std::move(clip));
}

void Audio::forget(const AudioClipRef &clip) {
    std::erase_if(clips_, [&](const auto &known) { return known.second == clip; });
}

AudioClipRef Audio::silentClip(std::string name, double seconds) {
    auto clip = std::make_shared<AudioClip>();
    clip->name_ = std::move(name);
    clip->seconds_ = seconds;
    return clip;
}

bool Audio::startPiece(std::string file, int repeats, double position) {
    if (piece_.music)
        Mix_FreeMusic(piece_.music);
    piece_ = {std::move(file), repeats, nullptr};
    piece_.music = Mix_LoadMUS(piece_.file.c_str());
    return piece_.music && Mix_FadeInMusicPos(piece_.music, repeats, 0, position) == 0;
}

int Audio::play(AudioClip &clip, float volume, bool loop) {
    const int repeats = loop ? -1 : 0;
    const int start = starts_ + 1;
    if (!clip.music_.empty() && startPiece(clip.music_, repeats, 0))
        music_ = start;
    else if (const int channel = clip.takes_.empty() ? -1 : Mix_PlayChannel(-1, clip.nextTake(takes_), repeats); channel >= 0)
        sounds_[channel] = start;
    else
        return 0;
    starts_ = start;
    setVolume(start, volume);
    return start;
}

int Audio::channelOf(int start) const {
    const auto found = start > 0 ? std::find(sounds_.begin(), sounds_.end(), start) : sounds_.end();
    return found == sounds_.end() ? -1 : static_cast<int>(found - sounds_.begin());
}

void Audio::stop(int start) {
    if (isMusic(start))
        Mix_HaltMusic();
    else if (const int channel = channelOf(start); channel >= 0)
        Mix_HaltChannel(channel);
}

void Audio::setVolume(int start, float volume) {
    if (isMusic(start))
        Mix_VolumeMusic(mixerVolume(volume));
    else if (const int channel = channelOf(start); channel >= 0)
        Mix_Volume(channel, mixerVolume(volume));
}

void Audio::setPaused(int start, bool paused) {
    if (isMusic(start))
        paused ? Mix_PauseMusic() : Mix_ResumeMusic();
    else if (const int channel = channelOf(start); channel >= 0)
        paused ? Mix_Pause(channel) : Mix_Resume(channel);
}

void AudioSource::setClip(AudioClipRef clip) {
    stop();
    clip_ = std::move(clip);
}

void AudioSource::setVolume(float volume) {
    volume_ = volume;
    apply();
}

void AudioSource::setMuted(bool muted) {
    muted_ = muted;
    apply();
}

void AudioSource::apply() {
    if (isPlaying())
        Audio::current().setVolume(start_, muted_ ? 0 : volume_);
}

void AudioSource::play() {
    if (paused_) {
        paused_ = false;
        endsAt_ += World::current().time().realNow;
        apply(); // volume and mute may have changed meanwhile
        Audio::current().setPaused(start_, false);
        return;
    }
    stop();
    if (!clip_)
        return;
    start_ = Audio::current().play(*clip_, muted_ ? 0 : volume_, loop);
    endsAt_ = World::current().time().realNow + clip_->seconds();
    playing_ = true;
}

void AudioSource::pause() {
    if (!isPlaying())
        return;
    paused_ = true;
    endsAt_ -= World::current().time().realNow;
    Audio::current().setPaused(start_, true);
}

void AudioSource::stop() {
    if (isPlaying() || paused_)
        Audio::current().stop(start_);
    playing_ = paused_ = false;
    start_ = 0;
}

bool AudioSource::isPlaying() const {
    return playing_ && !paused_ && (loop || World::current().time().realNow < endsAt_);
}

void AudioSource::playOneShot(const AudioClipRef &clip, float volume) {
    if (clip && !muted_)
        Audio::current().play(*clip, volume * volume_, false);
}
