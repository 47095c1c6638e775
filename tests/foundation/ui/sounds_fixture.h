// A world with a device that takes every sound and plays none; complaints of the log are kept.
#pragma once

#include "base/log.h"
#include "engine/platform/audio.h"
#include "engine/platform/resources.h"
#include "engine/scene/world.h"

#include <gtest/gtest.h>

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
            world_.step(0.05);
    }

    const int silent_ = setenv("SDL_AUDIODRIVER", "dummy", 1); // a device that takes everything and plays nothing
    Resources resources_{{ASSETS "../build/baked/"}};
    Resources *resourcesBefore_;
    Log::Sink logBefore_;
    std::vector<std::string> complaints_;
    Audio audio_;
    World world_;
};
