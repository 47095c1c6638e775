#include "engine/scene/shared_instance.h"
#include "engine/scene/world.h"

#include <gtest/gtest.h>

namespace {

std::string calls; // of the components' functions, each with the object's name

struct CallLogger : Component {
    void onCreate() override { calls += "create(" + name() + ") "; }
    void onStart() override { calls += "start(" + name() + ") "; }
    void onFrame() override { calls += "frame(" + name() + ") "; }
    void onDisable() override { calls += "disable(" + name() + ") "; }
    void onDestroy() override { calls += "destroy(" + name() + ") "; }
};

class SceneObjectTest : public testing::Test {
protected:
    World world_;
    SceneObjectTest() { calls.clear(); }
    std::string takeCalls() { return std::exchange(calls, ""); }
};

TEST(World, CanBeDestroyedBeforeANewerOne) {
    auto older = std::make_unique<World>();
    older->add(SceneObject::createDetached("old"));
    World younger;
    younger.add(SceneObject::createDetached("young"));
    older.reset();
    EXPECT_EQ(&World::current(), &younger);
    EXPECT_TRUE(younger.findObject("young"));
}

TEST_F(SceneObjectTest, CallsComponentFunctionsInOrder) {
    auto parent = SceneObject::createDetached("P");
    parent->add<CallLogger>();
    SceneObject &child = parent->addChild(SceneObject::createDetached("C"));
    child.add<CallLogger>();
    SceneObject &inactive = parent->addChild(SceneObject::createDetached("S"));
    inactive.setActive(false);
    inactive.add<CallLogger>();
    EXPECT_EQ(takeCalls(), "");

    SceneObject &added = world_.add(std::move(parent));
    EXPECT_EQ(takeCalls(), "create(P) create(C) ");
    world_.step(0.1);
    EXPECT_EQ(takeCalls(), "start(P) start(C) frame(P) frame(C) ");
    inactive.setActive(true);
    EXPECT_EQ(takeCalls(), "create(S) ");
    added.setActive(false);
    world_.step(0.1);
    EXPECT_EQ(takeCalls(), "disable(P) disable(C) disable(S) ");
    added.setActive(true);
    world_.step(0.1);
    EXPECT_EQ(takeCalls(), "start(S) frame(P) frame(C) frame(S) ");
    child.destroy();
    EXPECT_EQ(takeCalls(), "disable(C) destroy(C) ");
}

TEST_F(SceneObjectTest, ReferencesBecomeNullWhenTheTargetIsDestroyed) {
    SceneObject &parent = SceneObject::create("P");
    Ref<CallLogger> component = &SceneObject::create("C", &parent).add<CallLogger>();
    Ref<SceneObject> child = &component->object();
    EXPECT_EQ(world_.findObject("C"), child);
    parent.destroy();
    EXPECT_FALSE(component);
    EXPECT_FALSE(child);
    EXPECT_EQ(world_.findObject("C"), nullptr);
    EXPECT_EQ(world_.find<CallLogger>(), nullptr);
    world_.step(0.1);
    SceneObject::create("D").add<CallLogger>(); // may reuse the memory and the reference slot
    EXPECT_FALSE(component);
}

struct DestroysItselfWhenDisabled : Component {
    void onDisable() override { object().destroy(); }
};

// The first two children destroy themselves as soon as they are disabled, while the parent is still going through its children.
TEST_F(SceneObjectTest, DeactivatesAllChildrenWhenSomeDestroyThemselves) {
    SceneObject &parent = SceneObject::create("P");
    for (int i = 0; i < 4; ++i) {
        SceneObject &child = SceneObject::create(std::to_string(i), &parent);
        i < 2 ? void(child.add<DestroysItselfWhenDisabled>()) : void(child.add<CallLogger>());
    }
    world_.step(0.1);
    takeCalls();
    parent.setActive(false);
    EXPECT_EQ(parent.childCount(), 2u);
    EXPECT_EQ(takeCalls(), "disable(2) disable(3) ");
}

struct MovesWhenDisabled : CallLogger {
    Ref<SceneObject> newParent;
    void onDisable() override {
        CallLogger::onDisable();
        if (newParent)
            object().setParent(std::exchange(newParent, nullptr));
    }
};

// The child's component moves the child to another parent as soon as it is disabled.
TEST_F(SceneObjectTest, StaysActiveIfItMovesToAnActiveParentWhileBeingDeactivated) {
    SceneObject &from = SceneObject::create("F"), &to = SceneObject::create("T");
    SceneObject &child = SceneObject::create("C", &from);
    child.add<MovesWhenDisabled>().newParent = &to;
    world_.step(0.1);
    from.setActive(false);
    takeCalls();
    world_.step(0.1);
    EXPECT_EQ(takeCalls(), "frame(C) ");
    to.setActive(false);
    EXPECT_EQ(takeCalls(), "disable(C) ");
}

struct DestroysOthers : CallLogger {
    std::vector<Ref<CallLogger>> others;
    void onDestroy() override {
        CallLogger::onDestroy();
        for (const auto &other : others)
            if (other)
                &other->object() == &object() ? other->destroy() : other->object().destroy();
    }
};

// Two of the components destroy themselves and their predecessor while they are being destroyed.
TEST_F(SceneObjectTest, CallsOnDestroyOnceEvenIfComponentsDestroyEachOther) {
    SceneObject &parent = SceneObject::create("P");
    std::vector<Ref<CallLogger>> all;
    for (int i = 0; i < 3; ++i)
        all.push_back(&parent.add<DestroysOthers>());
    for (const char *name : {"0", "1", "2"})
        all.push_back(&SceneObject::create(name, &parent).add<DestroysOthers>());
    for (const std::size_t i : {1, 4}) // one component of the parent, and one of a child
        static_cast<DestroysOthers &>(*all[i]).others = {all[i - 1], all[i]};
    takeCalls();
    parent.destroy();
    EXPECT_EQ(takeCalls(), "disable(P) disable(P) disable(P) disable(0) disable(1) disable(2) "
                           "destroy(P) destroy(P) destroy(P) destroy(0) destroy(1) destroy(2) ");
    for (const auto &reference : all)
        EXPECT_FALSE(reference);
}

TEST_F(SceneObjectTest, FindsChildrenByNameAndIndex) {
    SceneObject &parent = SceneObject::create("P");
    std::vector<SceneObject *> children;
    for (const char *name : {"Opponent0", "Name", "Opponent1"})
        children.push_back(&SceneObject::create(name, &parent));
    EXPECT_EQ(parent.child("Opponent1"), children[2]);
    EXPECT_EQ(parent.child("Opponent"), nullptr);
    EXPECT_EQ(parent.child(1), children[1]);
    EXPECT_EQ(parent.child(3), nullptr);
}

TEST_F(SceneObjectTest, KeepsItsWorldTransformWhenItsParentChanges) {
    SceneObject &parent = SceneObject::create("P");
    parent.setLocalPosition({1, 2, 3});
    parent.setLocalAngles({270, 0, 180});
    parent.setLocalScale(Vec3(2));
    SceneObject &child = SceneObject::create("C");
    child.setPosition({5, 6, 7});
    child.setAngles({10, 20, 30});
    child.setParent(&parent);
    EXPECT_LT(glm::distance(child.position(), Vec3(5, 6, 7)), 1e-4f);
    EXPECT_LT(glm::distance(child.angles(), Vec3(10, 20, 30)), 1e-3f);
    EXPECT_LT(glm::distance(child.localScale(), Vec3(0.5f)), 1e-5f);
    child.setParent(nullptr, /* keepWorldTransform */ false); // its scale is now relative to the world
    EXPECT_LT(glm::distance(child.worldScale(), Vec3(0.5f)), 1e-5f);
}

// x points to the right, y up and z forward. An object is rotated about z first, then x, then y.
TEST_F(SceneObjectTest, RotatesInTheExpectedOrderAndDirection) {
    const struct {
        Vec3 angles, forward, up;
    } cases[] = {
        {{0, 90, 0}, {1, 0, 0}, {0, 1, 0}},
        {{90, 0, 0}, {0, -1, 0}, {0, 0, 1}},
        {{270, 0, 180}, {0, 1, 0}, {0, 0, 1}},
        {{270, 180, 0}, {0, 1, 0}, {0, 0, 1}},
        {{0, 0, 90}, {0, 0, 1}, {-1, 0, 0}},
    };
    for (const auto &c : cases) {
        const Quat rotation = rotationFromEuler(c.angles);
        EXPECT_LT(glm::distance(rotation * Vec3(0, 0, 1), c.forward), 1e-5f) << c.angles.x << " " << c.angles.z;
        EXPECT_LT(glm::distance(rotation * Vec3(0, 1, 0), c.up), 1e-5f) << c.angles.x << " " << c.angles.z;
    }
}

struct TestShared : Component {
    static SharedInstance<TestShared> Share;
    void onCreate() override { Share.registerFirst(*this); }
};
SharedInstance<TestShared> TestShared::Share{"TestShared"};

// A shared instance, such as the player's settings, lives as long as the program, although several scenes contain one. Its object survives
// a change of the scene and gets the name of its class.
TEST_F(SceneObjectTest, KeepsTheFirstSharedInstanceAndDestroysLaterOnes) {
    Ref<TestShared> first = &SceneObject::create("one").add<TestShared>();
    Ref<SceneObject> second = &SceneObject::create("two");
    second->add<TestShared>();
    EXPECT_FALSE(second);
    world_.clearScene();
    EXPECT_EQ(TestShared::Share.get(), first);
    EXPECT_EQ(first->name(), "TestShared");
    first->object().destroy();
    EXPECT_EQ(TestShared::Share.get(), nullptr);
}

// SceneInstance searches for an active object at each access. CachedInstance keeps the first one that it finds until it is destroyed.
TEST_F(SceneObjectTest, FindsTheInstancesOfAScene) {
    struct Part : Component {};
    const SceneInstance<Part> searched;
    CachedInstance<Part> cached;
    EXPECT_EQ(cached.get(), nullptr);
    Part &first = SceneObject::create("first").add<Part>(), &second = SceneObject::create("second").add<Part>();
    EXPECT_EQ(cached.get(), &first) << "an unsuccessful search must not be cached";
    first.object().setActive(false);
    EXPECT_EQ(cached.get(), &first);
    EXPECT_EQ(searched.get(), &second);
    first.object().destroy();
    EXPECT_EQ(cached.get(), &second);
}

} // namespace
