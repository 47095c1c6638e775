#include "engine/scene/scene_class.h"
#include "engine/scene/scenes.h"

#include <gtest/gtest.h>

namespace {

struct Root : Component {
    bool sawOther = false;
    void onCreate() override { sawOther = World::current().findObject("Other") != nullptr; }
};
SCENE_CLASS(Root)

class ScenesTest : public testing::Test {
protected:
    World world_;
    Scenes &scenes_ = world_.addSystem<Scenes>(world_, [](const std::string &path) -> std::optional<std::string> {
        if (path == "scenes/Next.xml")
            return "<scene><object name='Root' class='Root'/><object name='Other'/></scene>";
        return std::nullopt;
    });
    void frames(int count) {
        for (int i = 0; i < count; ++i)
            world_.frame(0.05);
    }
};

TEST_F(ScenesTest, TheNewSceneTakesOverWhenItIsReleased) {
    Ref<SceneObject> old = &SceneObject::create("old"), lasting = &SceneObject::create("lasting");
    lasting->surviveSceneChange();
    const auto load = scenes_.load("Next", SceneLoad::Held);
    frames(5);
    EXPECT_TRUE(old);
    EXPECT_FALSE(load->done());
    load->release();
    frames(1);
    EXPECT_TRUE(load->done());
    EXPECT_FALSE(old);
    EXPECT_TRUE(lasting);
    EXPECT_TRUE(world_.find<Root>()->sawOther);
}

TEST_F(ScenesTest, AnUnknownSceneLeavesTheOldOne) {
    Ref<SceneObject> old = &SceneObject::create("old");
    const auto load = scenes_.load("Nowhere");
    frames(3);
    EXPECT_TRUE(load->done());
    EXPECT_EQ(load->errors(), std::vector<std::string>{"there is no scene \"Nowhere\""});
    EXPECT_TRUE(old);
}

TEST_F(ScenesTest, AFadeCoversTheChange) {
    scenes_.loadBehindFade("Next", 0.1f, 0.1f);
    frames(2);
    EXPECT_FLOAT_EQ(scenes_.cover(), 1);
    EXPECT_EQ(scenes_.current(), "");
    frames(6);
    EXPECT_EQ(scenes_.current(), "Next");
    EXPECT_EQ(scenes_.cover(), 0);

    scenes_.loadBehindFade("Next", 0.05f, 0.5f);
    frames(2);
    world_.frame(0.05);
    world_.frame(3); // what loading may take
    EXPECT_GT(scenes_.cover(), 0.5f);
}

} // namespace
