#include "engine/scene/scene_class.h"

#include "engine/scene/world.h"

#include <gtest/gtest.h>

namespace {

struct TestBase : Component {
    int number = 0;
};

struct TestComponent : TestBase {
    Ref<TestComponent> inner, outer;
    std::array<Ref<SceneObject>, 2> parts;
    std::string text;
    int runtime = 0; // not registered as a field
    Ref<SceneObject> unregistered;
    int createdWith = -1;
    const std::string &property() const { return text; }
    void setProperty(const std::string &value) { text = value + "!"; }
    void onCreate() override { createdWith = number; }
};

SCENE_FIELDS(TestBase, number)
SCENE_FIELDS(TestComponent, inner, outer, parts)
SCENE_PROPERTY(TestComponent, text, &TestComponent::property, &TestComponent::setProperty)

} // namespace

// References to a part of the template must refer to the same part of the copy, and others to the same object. Only fields that the class has
// registered are copied.
TEST(SceneClass, CopiesATemplateWithItsFieldsAndInternalReferences) {
    World world;
    TestComponent &outside = SceneObject::create("outside").add<TestComponent>();
    SceneObject &original = SceneObject::create("T");
    original.setLocalPosition({1, 2, 3});
    TestComponent &part = SceneObject::create("part", &original).add<TestComponent>();
    TestComponent &root = original.add<TestComponent>();
    root.number = 5;
    root.runtime = 6;
    root.text = "x";
    root.inner = &part;
    root.outer = &outside;
    root.parts = {&part.object(), nullptr};
    original.setActive(false);

    SceneObject &copy = SceneObject::createCopy(original);
    EXPECT_FALSE(copy.active());
    copy.setActive(true);
    const TestComponent *component = copy.component<TestComponent>();
    ASSERT_TRUE(component);
    EXPECT_EQ(component->createdWith, 5);
    EXPECT_EQ(component->runtime, 0);
    EXPECT_EQ(component->text, "x!"); // was set with setProperty(), which adds "!"
    EXPECT_EQ(component->inner, copy.child("part")->component<TestComponent>());
    EXPECT_EQ(component->outer, &outside);
    EXPECT_EQ(component->parts[0], copy.child("part"));
    EXPECT_EQ(copy.position(), Vec3(1, 2, 3));
}

TEST(SceneClass, NamesTheFieldWhenANullReferenceIsUsed) {
    World world;
    TestComponent &window = SceneObject::create("UI_Shop").add<TestComponent>();
    EXPECT_DEATH(window.inner->property(), "UI_Shop: TestComponent::inner refers to no .*TestComponent");
    EXPECT_DEATH(window.parts[1]->name(), "UI_Shop: TestComponent::parts refers to no SceneObject");
    EXPECT_DEATH(window.unregistered->name(), "UI_Shop: TestComponent: a field that is not in its SCENE_FIELDS refers to no SceneObject");
}
