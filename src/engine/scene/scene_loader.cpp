#include "engine/scene/scene_loader.h"

#include "base/clock.h"
#include "base/log.h"

#include <algorithm>

std::shared_ptr<SceneLoad> SceneLoader::load(std::string name, SceneLoad::Hold hold) {
    if (load_) {
        load_->scene_ = {};
        load_->scene_.errors = {"another scene took the place of \"" + load_->name_ + "\""};
        load_->done_ = true;
    }
    if (ahead_ && ahead_->scene != name)
        giveUpAhead();
    load_ = std::make_shared<SceneLoad>();
    load_->name_ = std::move(name);
    load_->hold_ = hold;
    return load_;
}

void SceneLoader::giveUpAhead() {
    ahead_->scene.clear();
    ahead_->supplies->cancelled = true;
}

void SceneLoader::stop() {
    if (ahead_)
        giveUpAhead();
    ahead_.reset();
    load_.reset();
}

void SceneLoader::loadWithFade(std::string name, float secondsOut, float secondsIn) {
    fade_ = Fade{std::move(name), secondsOut, secondsIn, nullptr};
}

void SceneLoader::input() {
    if (!load_) {
        if (ahead_ && !ahead_->files.valid())
            ahead_.reset(); // the new scene's objects hold by now what they need
        return;
    }
    const std::shared_ptr<SceneLoad> load = load_;
    if (!load->prepared_) {
        if (!makeSupplies_ || finishAhead(*load))
            prepare(*load);
    } else if (load->hold_ == SceneLoad::Free) {
        load_ = nullptr;
        takeOver(*load);
    }
}

// A frame's share of what is done before the scene can be built. True: nothing is left.
bool SceneLoader::finishAhead(const SceneLoad &load) {
    constexpr std::int64_t kShare = 4'000'000; // nanoseconds; a large picture takes longer
    if (!ahead_) {
        ahead_.emplace(Ahead{load.name_, makeSupplies_(), {}});
        ahead_->files = std::async(std::launch::async, [this, scene = load.name_, &supplies = *ahead_->supplies] {
            SceneFiles::ParsedFiles source = files_.readScene(scene);
            for (const std::string &word : source.words)
                supplies.read(word);
            return source;
        });
    }
    const bool isOwn = ahead_->scene == load.name_; // or this load has taken another one's place
    const bool isRead = !ahead_->files.valid() || ahead_->files.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    const std::int64_t start = Clock::current().steadyNanoseconds();
    bool isLeft = false;
    while (isOwn && (isLeft = ahead_->supplies->finishOne()) && Clock::current().steadyNanoseconds() - start < kShare) {
    }
    if (!isRead)
        return false;
    if (ahead_->files.valid())
        files_.cache(ahead_->files.get());
    if (!isOwn)
        ahead_.reset();
    return isOwn && !isLeft;
}

void SceneLoader::prepare(SceneLoad &load) {
    load.scene_ = files_.createScene(load.name_);
    load.prepared_ = true;
    for (const std::string &error : load.scene_.errors)
        Log::error(error);
}

void SceneLoader::takeOver(SceneLoad &load) {
    if (load.scene_.readable) {
        world_.clearScene();
        current_ = load.name_;
        world_.add(std::move(load.scene_.objects));
        loaded();
    }
    load.done_ = true;
}

void SceneLoader::update() {
    if (!fade_)
        return;
    // The new scene's first frame is a long one: the picture must not jump out of the dark.
    const float passed = std::min(static_cast<float>(world_.time().realFrameSeconds), 0.1f);
    if (!fade_->load) {
        cover_ = fade_->out > 0 ? std::min(cover_ + passed / fade_->out, 1.0f) : 1.0f;
        if (cover_ == 1)
            fade_->load = load(fade_->scene);
    } else if (fade_->load->done()) {
        cover_ = fade_->in > 0 ? std::max(cover_ - passed / fade_->in, 0.0f) : 0.0f;
        if (cover_ == 0)
            fade_.reset();
    }
}
