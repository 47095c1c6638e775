#include "engine/scene/scene_class.h"
#include "engine/scene/scene_loader.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace {

struct Root : Component {
    bool sawOther = false;
    void onCreate() override { sawOther = World::current().findObject("Other") != nullptr; }
};
SCENE_CLASS(Root)

class SceneLoaderTest : public testing::Test {
protected:
    World world_;
    SceneLoader &loader_ = world_.addSystem<SceneLoader>(world_, [](const std::string &path) -> std::optional<std::string> {
        if (path == "scenes/Next.xml")
            return "<scene><object name='Root' class='Root'/><object name='Other'/></scene>";
        return path == "scenes/Invalid.xml" ? std::optional<std::string>("<scene><obj") : std::nullopt;
    });
    void frames(int count) {
        for (int i = 0; i < count; ++i)
            world_.step(0.05);
    }
};

// A held load prepares the new scene, but shows it only after release(). An object can ask to survive the change.
TEST_F(SceneLoaderTest, ReplacesTheSceneWhenTheLoadIsReleased) {
    Ref<SceneObject> old = &SceneObject::create("old"), lasting = &SceneObject::create("lasting");
    lasting->surviveSceneChange();
    const auto load = loader_.load("Next", SceneLoad::Held);
    frames(5);
    EXPECT_TRUE(old);
    EXPECT_FALSE(load->done());
    load->release();
    frames(1);
    EXPECT_TRUE(load->done());
    EXPECT_FALSE(old);
    EXPECT_TRUE(lasting);
    EXPECT_TRUE(world_.find<Root>()->sawOther) << "the scene's first object was created before the second one could be found";
}

TEST_F(SceneLoaderTest, KeepsTheOldSceneIfTheNewOneIsMissingOrInvalid) {
    Ref<SceneObject> old = &SceneObject::create("old");
    const auto invalid = loader_.load("Invalid");
    frames(3);
    EXPECT_TRUE(invalid->done() && !invalid->errors().empty());
    const auto load = loader_.load("Nowhere");
    frames(3);
    EXPECT_TRUE(load->done());
    EXPECT_EQ(load->errors(), std::vector<std::string>{"there is no scene \"Nowhere\""});
    EXPECT_TRUE(old);
}

// Reading a word takes until the test sets canFinish.
struct SlowPreloader : ScenePreloader {
    struct State {
        std::set<std::string> words;
        std::atomic<bool> canFinish = false;
        std::atomic<int> read = 0;
        int finished = 0;
        std::thread::id readingThread;
    };
    explicit SlowPreloader(State &state) : state_(state) {}
    void read(const std::string &word) override {
        state_.words.insert(word);
        state_.readingThread = std::this_thread::get_id();
        while (!state_.canFinish && !cancelled)
            std::this_thread::yield();
        ++state_.read;
    }
    bool finishOne() override { return state_.finished < state_.read && ++state_.finished; }
    State &state_;
};

// The thread first reads the scene's file, and then passes the words in it to a preloader, which loads those that name a picture or sound.
TEST_F(SceneLoaderTest, RunsFramesWhileAThreadReadsTheScene) {
    SlowPreloader::State state;
    loader_.enableBackgroundLoading([&] { return std::make_unique<SlowPreloader>(state); });
    const auto waitUntilPrepared = [&](const SceneLoad &load) {
        while (!load.isPrepared()) {
            frames(1);
            std::this_thread::yield();
        }
    };
    Ref<SceneObject> old = &SceneObject::create("old");
    const auto first = loader_.load("Nowhere", SceneLoad::Held);
    frames(1);
    const auto load = loader_.load("Next", SceneLoad::Held); // cancels the first load while its files are still being read
    frames(3);
    EXPECT_TRUE(first->done() && !first->errors().empty()) << "a cancelled load should end with an error";
    EXPECT_FALSE(load->isPrepared());
    state.canFinish = true;
    waitUntilPrepared(*load);
    EXPECT_NE(state.readingThread, std::this_thread::get_id());
    EXPECT_EQ(state.words, (std::set<std::string>{"Other", "Root"}));
    EXPECT_EQ(state.finished, 2);
    frames(3);
    EXPECT_TRUE(old && !load->done()) << "the load is held";
    load->release();
    frames(1);
    EXPECT_TRUE(load->done() && world_.find<Root>());

    const auto unknown = loader_.load("Nowhere");
    waitUntilPrepared(*unknown);
    frames(1);
    EXPECT_EQ(unknown->errors(), std::vector<std::string>{"there is no scene \"Nowhere\""});
    EXPECT_TRUE(world_.find<Root>());
}

// The preloaders of the first and the last load never finish. The next load, or the end of the program, cancels them. If the loader waited for
// them, this test would not end.
TEST_F(SceneLoaderTest, DoesNotWaitForTheResourcesOfACancelledLoad) {
    SlowPreloader::State endless, quick;
    quick.canFinish = true;
    loader_.enableBackgroundLoading([&] { return std::make_unique<SlowPreloader>(endless); });
    loader_.load("Next");
    frames(1);
    loader_.enableBackgroundLoading([&] { return std::make_unique<SlowPreloader>(quick); });
    const auto other = loader_.load("Nowhere");
    while (!other->done())
        frames(1);
    loader_.enableBackgroundLoading([&] { return std::make_unique<SlowPreloader>(endless); });
    loader_.load("Next");
    frames(1);
    loader_.stop(); // as at the end of the program
}

TEST_F(SceneLoaderTest, FadesToBlackAndBackAroundTheChange) {
    loader_.loadWithFade("Next", 0.1f, 0.1f);
    frames(2);
    EXPECT_FLOAT_EQ(loader_.fadeOpacity(), 1);
    EXPECT_EQ(loader_.current(), "");
    frames(6);
    EXPECT_EQ(loader_.current(), "Next");
    EXPECT_EQ(loader_.fadeOpacity(), 0);

    loader_.loadWithFade("Next", 0.05f, 0.5f);
    frames(2);
    world_.step(0.05);
    world_.step(3); // a long frame, as when a scene is loaded
    EXPECT_GT(loader_.fadeOpacity(), 0.5f);
}

} // namespace
