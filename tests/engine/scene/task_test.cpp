#include "engine/scene/world.h"

#include <gtest/gtest.h>

namespace {

struct Worker : Component {
    std::string log;

    Task logNow(char letter) {
        log += letter;
        co_return;
    }
    Task logAfterFrame(char letter) {
        co_await nextFrame();
        log += letter;
    }
    Task awaitSeveral() {
        co_await logNow('a');
        for (int i = 0; i < 10000; ++i)
            co_await logNow('.');
        log.resize(1);
        co_await logAfterFrame('b');
        co_await logAfterFrame('c');
        log += 'd';
    }
    Task logAfterTask(char letter, TaskHandle other) {
        co_await other;
        log += letter;
    }
    Task logAfterSeconds(char letter, double time) {
        co_await seconds(time);
        log += letter;
    }
    Task deactivateOwnObject() {
        object().setActive(false);
        log += 'h';
        co_await nextFrame();
        log += 'x';
    }
    Task logAfterAnotherEntry(char letter) {
        co_await until([this] { return !log.empty(); });
        log += letter;
    }
    Task destroyOther(Ref<Worker> other) {
        other->object().destroy();
        log += 'k';
        co_return;
    }
};

class TaskTest : public testing::Test {
protected:
    World world_;
    Worker &worker_ = SceneObject::create("worker").add<Worker>();
    Worker &other_ = SceneObject::create("other").add<Worker>();
    void frames(int count) {
        for (int i = 0; i < count; ++i)
            world_.step(0.1);
    }
};

// awaitSeveral() logs "a" at once, "b" and "c" one frame after each other, and "d" right after "c".
TEST_F(TaskTest, RunsUpToItsFirstWaitAndLosesNoFrameWhenItAwaits) {
    worker_.start(worker_.awaitSeveral());
    EXPECT_EQ(worker_.log, "a");
    frames(1);
    EXPECT_EQ(worker_.log, "ab");
    frames(1);
    EXPECT_EQ(worker_.log, "abcd");
}

TEST_F(TaskTest, ContinuesInTheFrameInWhichTheAwaitedTaskFinishes) {
    const TaskHandle other = other_.start(other_.logAfterFrame('o'));
    worker_.start(worker_.logAfterTask('w', other));
    EXPECT_EQ(worker_.log, "");
    frames(1);
    EXPECT_EQ(worker_.log, "w");
}

TEST_F(TaskTest, StopsForGoodWhenItsOwnersObjectIsDeactivated) {
    SceneObject &parent = SceneObject::create("parent");
    worker_.object().setParent(&parent);
    const TaskHandle task = worker_.start(other_.logAfterFrame('o')); // a method of other_, but owned by worker_
    other_.start(other_.logAfterTask('t', task));                     // never continues, because the task does not reach its end
    parent.setActive(false);
    parent.setActive(true);
    frames(2);
    EXPECT_EQ(other_.log, "");
    EXPECT_FALSE(task.isRunning());

    worker_.start(worker_.logAfterFrame('w'));
    worker_.setEnabled(false); // disabling only the component does not stop its tasks
    frames(1);
    EXPECT_EQ(worker_.log, "w");
}

TEST_F(TaskTest, RunsToItsNextWaitAfterItDeactivatesItsOwner) {
    worker_.start(worker_.deactivateOwnObject()); // logs "h" after that, and would log "x" in the next frame
    frames(2);
    EXPECT_EQ(worker_.log, "h");
}

TEST_F(TaskTest, StopsWhenTheObjectOfItsMethodIsDestroyed) {
    worker_.start(other_.logAfterFrame('o'));
    worker_.start(other_.logAfterAnotherEntry('e')); // its condition must not be called either
    worker_.start(worker_.destroyOther(&other_));    // logs "k"
    frames(3);
    EXPECT_EQ(worker_.log, "k");
}

TEST_F(TaskTest, DoesNotStartOnADestroyedComponent) {
    worker_.destroy();
    EXPECT_FALSE(worker_.start(other_.logAfterFrame('o')).isRunning());
    frames(2);
    EXPECT_EQ(other_.log, "");
}

struct StopsTime : Component {
    int steps = 0;
    void onFixedStep() override {
        if (++steps == 2)
            World::current().setTimeScale(0);
    }
};

TEST_F(TaskTest, FixedStepsEndWhenOneStopsTheTime) {
    const StopsTime &component = worker_.object().add<StopsTime>();
    frames(3); // each has time for five fixed steps, but the second step sets the time scale to 0
    EXPECT_EQ(component.steps, 2);
}

TEST_F(TaskTest, GameTimeStopsAtScaleZero) {
    world_.setTimeScale(0);
    worker_.start(worker_.logAfterSeconds('s', 0.25)); // a frame takes 0.1 seconds
    frames(10);
    EXPECT_EQ(worker_.log, "");
    world_.setTimeScale(1);
    frames(2);
    EXPECT_EQ(worker_.log, "");
    frames(1);
    EXPECT_EQ(worker_.log, "s");
}

// A phone call or another program may interrupt the game, here for 30 seconds. Time limits in game time must not run out meanwhile.
TEST_F(TaskTest, AnInterruptionUsesHardlyAnyGameTime) {
    worker_.start(worker_.logAfterSeconds('s', 1));
    world_.step(30);
    EXPECT_EQ(worker_.log, "");
    frames(10);
    EXPECT_EQ(worker_.log, "s");
}

TEST_F(TaskTest, DelayedCallsRunInALaterFrameEvenIfTheObjectIsInactive) {
    worker_.callLater(0, [this] { worker_.log += '0'; }); // a frame takes 0.1 seconds
    worker_.callLater(0.15, [this] { worker_.log += '1'; });
    worker_.object().setActive(false);
    EXPECT_EQ(worker_.log, "");
    frames(1);
    EXPECT_EQ(worker_.log, "0");
    frames(1);
    EXPECT_EQ(worker_.log, "01");
    worker_.callLater(0.08, [this] { worker_.log += '3'; });
    worker_.callLater(0.04, [this] { worker_.log += '2'; });
    frames(1); // long enough for both
    EXPECT_EQ(worker_.log, "0123");
}

} // namespace
