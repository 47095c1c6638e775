// SceneDriver: operates a screen as a player would, with one finger or keys. Each action takes several frames, as it does for
// a person. Without a running game, it starts one that has no window and no scene.
//
//     SceneDriver driver;
//     driver.show("<scene><text_button name='Buy' text='Buy'/></scene>");
//     driver.tap("Buy");
//
// Positions are in canvas units; (0, 0) is the centre of the screen.
#pragma once

#include "engine/game_loop.h"
#include "engine/widgets/widget_system.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

class SceneDriver {
public:
    SceneDriver() : ownedLoop_(std::make_unique<GameLoop>(headlessOptions())), loop(*ownedLoop_) { runFrames(1); }
    explicit SceneDriver(GameLoop &runningLoop) : loop(runningLoop) {}

private:
    std::unique_ptr<GameLoop> ownedLoop_; // initialised before `loop`, which can refer to it

public:
    GameLoop &loop;

    // Adds the objects of a scene file's text. The test fails if the text has errors.
    void show(const std::string &xml) {
        auto scene = loop.sceneLoader->files().parse(xml, "test.xml");
        EXPECT_EQ(scene.errors, std::vector<std::string>{});
        loop.world.add(std::move(scene.objects));
        runFrames(2);
    }

    // Returns the only object with this name. Throws if there is none, or more than one.
    SceneObject &object(std::string_view name) {
        const auto found = loop.world.findObjects(name);
        if (found.size() != 1)
            throw std::runtime_error(std::to_string(found.size()) + " objects are named " + std::string(name));
        return *found.front();
    }
    // Returns a component of the only object with this name.
    template <class T>
    T &get(std::string_view name) {
        T *component = object(name).component<T>();
        if (!component)
            throw std::runtime_error(std::string(name) + " has no component of the requested class");
        return *component;
    }
    Vec2 positionOf(std::string_view name) { return Vec2(object(name).position()); }

    // 1/30 of a second, rounded up to a multiple of 2^-20, so that the game's clocks add it up without rounding errors. Otherwise it would
    // depend on the number of frames before whether 9 frames reach a limit of 0.3 seconds.
    double frameSeconds = 34953.0 / (1 << 20);
    void runFrames(int count) { runFrames(count, frameSeconds); }
    void runFrames(int count, double seconds) {
        for (int i = 0; i < count; ++i)
            loop.step(seconds);
    }
    void wait(double seconds) { runFrames(static_cast<int>(seconds * 30) + 1); }
    // Runs frames until the condition is true, and returns false on a timeout. The timeout is in real time, because a server or
    // another thread does not depend on the game's frames.
    template <class Condition>
    bool waitFor(Condition condition, double timeoutSeconds = 20) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(timeoutSeconds);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end)
                return false;
            runFrames(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }

    // --- One finger.
    bool pressesAtOnce = false; // without the moment in which a person looks at the screen first
    void press(Vec2 position) {
        if (!pressesAtOnce)
            runFrames(10);
        touch(TouchPhase::Began, position);
    }
    void move(Vec2 position) { touch(TouchPhase::Moved, position); }
    void release() { touch(TouchPhase::Ended, fingerPosition_); }
    void tap(Vec2 position) {
        press(position);
        runFrames(2);
        release();
        runFrames(1);
    }
    void tap(std::string_view name) { tap(positionOf(name)); }
    // With `stopsBeforeRelease`, the finger rests before it leaves the screen, so that a list does not continue to scroll.
    void drag(Vec2 from, Vec2 to, int frameCount = 6, bool stopsBeforeRelease = true) {
        press(from);
        for (int i = 1; i <= frameCount; ++i)
            move(glm::mix(from, to, static_cast<float>(i) / static_cast<float>(frameCount)));
        if (stopsBeforeRelease)
            runFrames(15);
        release();
    }

    // --- Keyboard and remote control.
    void key(KeyCode key) {
        loop.input.key(key, true);
        runFrames(1);
        loop.input.key(key, false);
        runFrames(1);
    }
    void type(std::string_view text) {
        loop.input.text(text);
        runFrames(1);
    }

private:
    static GameOptions headlessOptions() {
        GameOptions options;
        options.output = GameOptions::Headless;
        options.width = 1920;
        options.height = 1080;
        options.assets = {ASSETS, ASSETS "../build/baked/"};
        return options;
    }
    void touch(TouchPhase phase, Vec2 position) {
        fingerPosition_ = position;
        loop.input.touch(1, phase, loop.widgets->toPixels(position));
        runFrames(1);
    }
    Vec2 fingerPosition_{0};
};
