#include "engine/game_loop.h"
#include "engine/stage/animation.h"
#include "engine/stage/stage_system.h"

#include <gtest/gtest.h>

namespace {

struct StageTest : testing::Test {
    static GameOptions unseen() {
        GameOptions options;
        options.picture = GameOptions::None;
        return options;
    }
    GameLoop game{unseen()};
    SceneObject &object = SceneObject::create("thing");
};

struct Ending : Component {
    Task destroyAfterDrawing() {
        co_await endOfFrame();
        object().destroy();
    }
};

TEST_F(StageTest, AMeshThatWentAfterTheDrawingIsNotAskedAgain) {
    SceneObject::create("camera").add<Camera>();
    auto &renderer = object.add<MeshRenderer>();
    renderer.setMesh(std::make_shared<Mesh>(Mesh::box(Vec3(1), 0)));
    renderer.setMaterial(0, std::make_shared<Material>());
    game.step();
    auto &ending = object.add<Ending>();
    ending.start(ending.destroyAfterDrawing());
    game.step();
    game.step(); // the sanitizer watches
    EXPECT_EQ(MeshRenderer::enabledOnes().size(), 0u);
}

TEST_F(StageTest, ClipsPlayBothWaysAndOthersMayJoin) {
    auto &animation = object.add<Animation>();
    animation.add({.name = "rise", .keys = {{0, {0, 0, 0}}, {1, {0, 10, 0}}}});
    game.step(0);
    ASSERT_TRUE(animation.play("rise"));
    for (int i = 0; i < 20; ++i)
        animation.add({.name = "other", .keys = {}});
    game.step(0.25);
    EXPECT_NEAR(object.localPosition().y, 2.5f, 1e-4f);
    animation.speed = -1;
    animation.play("rise");
    game.step(0.25);
    EXPECT_NEAR(object.localPosition().y, 7.5f, 1e-4f);
    for (int i = 0; i < 4; ++i)
        game.step(0.25);
    EXPECT_EQ(object.localPosition().y, 0);
    EXPECT_FALSE(animation.isPlaying());
}

} // namespace
