#include "engine/scene/tween.h"
#include "engine/scene/world.h"

#include <gtest/gtest.h>

namespace {

class TweenTest : public testing::Test {
protected:
    World world_;
    SceneObject &object_ = SceneObject::create("moved");
    TweenPosition &tween_ = object_.add<TweenPosition>();
    int finishedCalls_ = 0;
    TweenTest() {
        tween_.setEnabled(false);
        tween_.curve = TweenCurve::Linear;
        tween_.duration = 0.2f;
        tween_.to = {100, 0, 0};
        tween_.finished = Callback([this] { ++finishedCalls_; });
    }
    void frames(int count) {
        for (int i = 0; i < count; ++i)
            world_.step(0.05);
    }
    float x() const { return object_.localPosition().x; }
};

// The tween moves its object from x = 0 to 100 in four frames.
TEST_F(TweenTest, ContinuesFromItsCurrentPositionAndCallsFinishedOncePerEnd) {
    tween_.playForward();
    world_.step(0); // the first frame has no duration
    frames(2);
    EXPECT_NEAR(x(), 50, 1e-3);
    tween_.playReverse();
    frames(1);
    EXPECT_NEAR(x(), 25, 1e-3);
    tween_.playForward();
    frames(10);
    EXPECT_EQ(x(), 100);
    EXPECT_EQ(finishedCalls_, 1);
    EXPECT_FALSE(tween_.enabled());
    tween_.playForward(); // is at the end already: calls finished, but only in a later frame
    EXPECT_EQ(finishedCalls_, 1);
    frames(2);
    EXPECT_EQ(finishedCalls_, 2);
    tween_.playReverse();
    frames(1);
    tween_.rewind();
    frames(10);
    EXPECT_EQ(x(), 0);
    EXPECT_EQ(finishedCalls_, 2);
}

TEST_F(TweenTest, WithoutDurationItJumpsToTheEndWithoutCallingFinished) {
    tween_.duration = 0;
    tween_.playForward();
    EXPECT_EQ(x(), 100);
    frames(2);
    EXPECT_EQ(finishedCalls_, 0);
}

// A frame takes 0.05 seconds, and the movement from x = 0 to 100 four frames.
TEST_F(TweenTest, StartsAfterItsDelayWhenItsObjectIsActiveAndUsesRealTime) {
    world_.setTimeScale(0);
    tween_.delay = 0.1f;
    object_.setActive(false);
    tween_.playForward();
    frames(5);
    object_.setActive(true);
    frames(2);
    EXPECT_EQ(x(), 0);
    frames(1);
    EXPECT_NEAR(x(), 25, 1e-3);
}

// To save power, the game can pause endless animations, the decorations, or move them only every second frame. This one moves its object
// from x = 0 to 100 in four frames of 0.05 seconds, and back.
TEST_F(TweenTest, EndlessAnimationsCanBePausedAndUpdatedLessOften) {
    tween_.loop = TweenLoop::PingPong;
    tween_.playForward();
    world_.step(0);
    frames(1);
    EXPECT_NEAR(x(), 25, 1e-3);
    world_.pauseDecorations(true);
    frames(50);
    EXPECT_NEAR(x(), 25, 1e-3);
    world_.pauseDecorations(false);
    frames(1);
    EXPECT_NEAR(x(), 50, 1e-3);
    world_.setDecorationInterval(0.1); // seconds: twice as far in every second frame
    frames(1);
    EXPECT_NEAR(x(), 50, 1e-3);
    frames(1);
    EXPECT_NEAR(x(), 100, 1e-3);
}

} // namespace
