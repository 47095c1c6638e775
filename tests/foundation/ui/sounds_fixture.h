// SoundsTest: a world with a silent audio device. Warnings and errors of the log are collected in problems_.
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
        previousResources_ = Resources::setCurrent(&resources_);
        previousSink_ = Log::setSink([this](LogLevel level, std::string_view text) {
            if (level != LogLevel::Info)
                problems_.emplace_back(text);
        });
    }
    ~SoundsTest() override {
        Log::setSink(previousSink_);
        Resources::setCurrent(previousResources_);
    }
    void runFrames(int count) {
        for (int i = 0; i < count; ++i)
            world_.step(0.05);
    }

    const int driverIsSet_ = setenv("SDL_AUDIODRIVER", "dummy", 1); // has to happen before audio_ is created
    Resources resources_{{ASSETS "../build/baked/"}};
    Resources *previousResources_;
    Log::Sink previousSink_;
    std::vector<std::string> problems_;
    Audio audio_;
    World world_;
};
