#include "engine/scene/shared_instance.h"
#include "engine/scene/world.h"

#include <gtest/gtest.h>

namespace {

std::string moments;

struct Noted : Component {
    void onCreate() override { moments += "c" + name() + " "; }
    void onStart() override { moments += "s" + name() + " "; }
    void onFrame() override { moments += "f" + name() + " "; }
    void onDisable() override { moments += "d" + name() + " "; }
    void onDestroy() override { moments += "e" + name() + " "; }
};

class SceneObjectTest : public testing::Test {
protected:
    World world_;
    SceneObjectTest() { moments.clear(); }
    std::string take() { return std::exchange(moments, ""); }
};

TEST(World, EndsWhileAYoungerOneLivesOn) {
    auto older = std::make_unique<World>();
    older->add(SceneObject::createDetached("old"));
    World younger;
    younger.add(SceneObject::createDetached("young"));
    older.reset();
    EXPECT_EQ(&World::current(), &younger);
    EXPECT_TRUE(younger.findObject("young"));
}

TEST_F(SceneObjectTest, HasItsMomentsInOrder) {
    auto parent = SceneObject::createDetached("P");
    parent->add<Noted>();
    SceneObject &child = parent->addChild(SceneObject::createDetached("C"));
    child.add<Noted>();
    SceneObject &sleeper = parent->addChild(SceneObject::createDetached("S"));
    sleeper.setActive(false);
    sleeper.add<Noted>();
    EXPECT_EQ(take(), "");

    SceneObject &added = world_.add(std::move(parent));
    EXPECT_EQ(take(), "cP cC ");
    world_.step(0.1);
    EXPECT_EQ(take(), "sP sC fP fC ");
    sleeper.setActive(true);
    EXPECT_EQ(take(), "cS ");
    added.setActive(false);
    world_.step(0.1);
    EXPECT_EQ(take(), "dP dC dS ");
    added.setActive(true);
    world_.step(0.1);
    EXPECT_EQ(take(), "sS fP fC fS ");
    child.destroy();
    EXPECT_EQ(take(), "dC eC ");
}

TEST_F(SceneObjectTest, AReferenceReadsNoneFromTheDestroyCallOn) {
    SceneObject &parent = SceneObject::create("P");
    Ref<Noted> component = &SceneObject::create("C", &parent).add<Noted>();
    Ref<SceneObject> child = &component->object();
    EXPECT_EQ(world_.findObject("C"), child);
    parent.destroy();
    EXPECT_FALSE(component);
    EXPECT_FALSE(child);
    EXPECT_EQ(world_.findObject("C"), nullptr);
    EXPECT_EQ(world_.find<Noted>(), nullptr);
    world_.step(0.1);
    SceneObject::create("D").add<Noted>(); // may take the freed place
    EXPECT_FALSE(component);
}

struct GoesWhenHidden : Component {
    void onDisable() override { object().destroy(); }
};

TEST_F(SceneObjectTest, NobodyStaysActiveWhenANeighbourGoesMeanwhile) {
    SceneObject &parent = SceneObject::create("P");
    for (int i = 0; i < 4; ++i) {
        SceneObject &child = SceneObject::create(std::to_string(i), &parent);
        i < 2 ? void(child.add<GoesWhenHidden>()) : void(child.add<Noted>());
    }
    world_.step(0.1);
    take();
    parent.setActive(false);
    EXPECT_EQ(parent.childCount(), 2u);
    EXPECT_EQ(take(), "d2 d3 ");
}

struct MovesWhenHidden : Noted {
    Ref<SceneObject> to;
    void onDisable() override {
        Noted::onDisable();
        if (to)
            object().setParent(std::exchange(to, nullptr));
    }
};

TEST_F(SceneObjectTest, WhatMovesToAnActivePlaceWhileItIsHiddenWorksThere) {
    SceneObject &from = SceneObject::create("F"), &to = SceneObject::create("T");
    SceneObject &child = SceneObject::create("C", &from);
    child.add<MovesWhenHidden>().to = &to;
    world_.step(0.1);
    from.setActive(false);
    take();
    world_.step(0.1);
    EXPECT_EQ(take(), "fC ");
    to.setActive(false);
    EXPECT_EQ(take(), "dC ");
}

struct EndsOthers : Noted {
    std::vector<Ref<Noted>> others;
    void onDestroy() override {
        Noted::onDestroy();
        for (const auto &other : others)
            if (other)
                &other->object() == &object() ? other->destroy() : other->object().destroy();
    }
};

TEST_F(SceneObjectTest, EachEndsOnceAlsoWhenANeighbourEndsItMeanwhile) {
    SceneObject &parent = SceneObject::create("P");
    std::vector<Ref<Noted>> all;
    for (int i = 0; i < 3; ++i)
        all.push_back(&parent.add<EndsOthers>());
    for (const char *name : {"0", "1", "2"})
        all.push_back(&SceneObject::create(name, &parent).add<EndsOthers>());
    for (const std::size_t i : {1, 4})
        static_cast<EndsOthers &>(*all[i]).others = {all[i - 1], all[i]};
    take();
    parent.destroy();
    EXPECT_EQ(take(), "dP dP dP d0 d1 d2 eP eP eP e0 e1 e2 ");
    for (const auto &reference : all)
        EXPECT_FALSE(reference);
}

TEST_F(SceneObjectTest, ChildrenAreFoundByNameAndPlace) {
    SceneObject &parent = SceneObject::create("P");
    std::vector<SceneObject *> made;
    for (const char *name : {"Opponent0", "Name", "Opponent1"})
        made.push_back(&SceneObject::create(name, &parent));
    EXPECT_EQ(parent.child("Opponent1"), made[2]);
    EXPECT_EQ(parent.child("Opponent"), nullptr);
    EXPECT_EQ(parent.child(1), made[1]);
    EXPECT_EQ(parent.child(3), nullptr);
}

TEST_F(SceneObjectTest, KeepsItsWorldPlaceWhenItMovesInTheTree) {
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
    child.setParent(nullptr, false);
    EXPECT_LT(glm::distance(child.worldScale(), Vec3(0.5f)), 1e-5f);
}

// Left-handed, y up: a turn about z, then x, then y.
TEST_F(SceneObjectTest, TurnsInTheExpectedOrderAndSense) {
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

struct Lasting : Component {
    static SharedInstance<Lasting> Share;
    void onCreate() override { Share.registerFirst(*this); }
};
SharedInstance<Lasting> Lasting::Share{"Lasting"};

TEST_F(SceneObjectTest, TheFirstSharedInstanceStaysAndLaterOnesGo) {
    Ref<Lasting> first = &SceneObject::create("one").add<Lasting>();
    Ref<SceneObject> second = &SceneObject::create("two");
    second->add<Lasting>();
    EXPECT_FALSE(second);
    world_.clearScene();
    EXPECT_EQ(Lasting::Share.get(), first);
    EXPECT_EQ(first->name(), "Lasting");
    first->object().destroy();
    EXPECT_EQ(Lasting::Share.get(), nullptr);
}

TEST_F(SceneObjectTest, InstancesOfASceneAreFoundThere) {
    struct Part : Component {};
    const SceneInstance<Part> searched;
    CachedInstance<Part> found;
    EXPECT_EQ(found.get(), nullptr);
    Part &first = SceneObject::create("first").add<Part>(), &second = SceneObject::create("second").add<Part>();
    EXPECT_EQ(found.get(), &first) << "none was not remembered";
    first.object().setActive(false);
    EXPECT_EQ(found.get(), &first);
    EXPECT_EQ(searched.get(), &second);
    first.object().destroy();
    EXPECT_EQ(found.get(), &second);
}

} // namespace
