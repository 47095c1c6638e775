#include "engine/scene/scene_loader.h"

#include "base/clock.h"
#include "base/log.h"

#include <algorithm>

// Starts to load a scene, which the following frames continue, and cancels the previous load. `preload_` reads the files in the
// background. If the previous load was for the same scene, this continues for the new load. With SceneLoad::Held, the new scene
// waits for release() before it replaces the old one.
std::shared_ptr<SceneLoad> SceneLoader::load(std::string name, SceneLoad::Hold hold) {
    if (load_) {
        load_->scene_ = {};
        load_->scene_.errors = {"loading \"" + load_->name_ + "\" was cancelled by another load"};
        load_->isDone_ = true;
    }
    if (preload_ && preload_->scene != name)
        cancelPreload();
    load_ = std::make_shared<SceneLoad>();
    load_->name_ = std::move(name);
    load_->hold_ = hold;
    return load_;
}

void SceneLoader::cancelPreload() {
    preload_->scene.clear();
    preload_->preloader->cancelled = true;
}

void SceneLoader::stop() {
    if (preload_)
        cancelPreload();
    preload_.reset();
    load_.reset();
}

void SceneLoader::loadWithFade(std::string name, float secondsOut, float secondsIn) {
    fade_ = Fade{std::move(name), secondsOut, secondsIn, nullptr};
}

// Runs at the start of each frame. Loads the next part of the new scene or, when that is complete and nobody holds it back,
// replaces the old scene by it.
void SceneLoader::input() {
    if (!load_) {
        // The preloader keeps the resources loaded. By now the new scene's objects use them.
        const bool isPreloadComplete = preload_ && !preload_->files.valid(); // the files were taken from it
        if (isPreloadComplete)
            preload_.reset();
        return;
    }
    const std::shared_ptr<SceneLoad> load = load_;
    if (!load->isPrepared_) {
        if (!createPreloader_ || preload(*load))
            createObjects(*load);
    } else if (load->hold_ == SceneLoad::Released) {
        load_ = nullptr;
        replaceScene(*load);
    }
}

// Does one frame's share of the loading while the old scene still runs. A thread reads the new scene's files; this function
// turns them into textures and sounds, for a few milliseconds in each frame. If the thread still works for a scene that was
// cancelled, it has to end first. Returns true when everything is loaded.
bool SceneLoader::preload(const SceneLoad &load) {
    constexpr std::int64_t kNanosecondsPerFrame = 4'000'000; // a single large picture may take longer
    if (!preload_) {
        preload_.emplace(Preload{load.name_, createPreloader_(), {}});
        preload_->files = std::async(std::launch::async, [this, scene = load.name_, &preloader = *preload_->preloader] {
            SceneFiles::ParsedFiles files = files_.readScene(scene);
            for (const std::string &word : files.words)
                preloader.read(word);
            return files;
        });
    }
    const bool isForThisLoad = preload_->scene == load.name_;
    // Checked before finishOne. If the thread ended between that call and a later check, its last resources would be missed.
    const bool hasThreadEnded = !preload_->files.valid() || preload_->files.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    const std::int64_t start = Clock::current().steadyNanoseconds();
    bool hasMore = isForThisLoad && preload_->preloader->finishOne();
    while (hasMore && Clock::current().steadyNanoseconds() - start < kNanosecondsPerFrame)
        hasMore = preload_->preloader->finishOne();
    if (!hasThreadEnded)
        return false;
    if (preload_->files.valid()) // not yet taken in an earlier frame
        files_.cache(preload_->files.get());
    if (!isForThisLoad) {
        preload_.reset(); // the next frame starts the preload for this scene
        return false;
    }
    return !hasMore;
}

void SceneLoader::createObjects(SceneLoad &load) {
    load.scene_ = files_.createScene(load.name_);
    load.isPrepared_ = true;
    for (const std::string &error : load.scene_.errors)
        Log::error(error);
}

// Replaces the old scene, unless the new one's file is missing or damaged.
void SceneLoader::replaceScene(SceneLoad &load) {
    if (load.scene_.isReadable) {
        world_.clearScene();
        current_ = load.name_;
        world_.add(std::move(load.scene_.objects));
        loaded();
    }
    load.isDone_ = true;
}

// Continues a scene change with a fade: makes the screen black, loads the scene, and makes the screen bright again.
void SceneLoader::update() {
    if (!fade_)
        return;
    // The first frame of the new scene takes long. Without a limit, the screen would become bright at once.
    const float seconds = std::min(static_cast<float>(world_.time().realFrameSeconds), 0.1f);
    if (!fade_->load) {
        fadeOpacity_ = fade_->secondsOut > 0 ? std::min(fadeOpacity_ + seconds / fade_->secondsOut, 1.0f) : 1.0f;
        if (fadeOpacity_ == 1)
            fade_->load = load(fade_->scene);
    } else if (fade_->load->done()) {
        fadeOpacity_ = fade_->secondsIn > 0 ? std::max(fadeOpacity_ - seconds / fade_->secondsIn, 0.0f) : 0.0f;
        if (fadeOpacity_ == 0)
            fade_.reset();
    }
}
