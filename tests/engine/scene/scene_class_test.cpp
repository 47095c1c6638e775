#include "engine/scene/scene_class.h"

#include "engine/scene/world.h"

#include <gtest/gtest.h>

namespace {

struct CopiedBase : Component {
    int number = 0;
};

struct Copied : CopiedBase {
    Ref<Copied> inner, outer;
    std::array<Ref<SceneObject>, 2> parts;
    std::string text;
    int runtime = 0; // not a field
    Ref<SceneObject> forgotten;
    int createdWith = -1;
    const std::string &property() const { return text; }
    void setProperty(const std::string &value) { text = value + "!"; }
    void onCreate() override { createdWith = number; }
};

SCENE_FIELDS(CopiedBase, number)
SCENE_FIELDS(Copied, inner, outer, parts)
SCENE_PROPERTY(Copied, text, &Copied::property, &Copied::setProperty)

} // namespace

TEST(SceneClass, CopiesATemplateWithItsFieldsAndInnerReferences) {
    World world;
    Copied &outside = SceneObject::create("outside").add<Copied>();
    SceneObject &original = SceneObject::create("T");
    original.setLocalPosition({1, 2, 3});
    Copied &part = SceneObject::create("part", &original).add<Copied>();
    Copied &root = original.add<Copied>();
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
    const Copied *component = copy.component<Copied>();
    ASSERT_TRUE(component);
    EXPECT_EQ(component->createdWith, 5);
    EXPECT_EQ(component->runtime, 0);
    EXPECT_EQ(component->text, "x!");
    EXPECT_EQ(component->inner, copy.child("part")->component<Copied>());
    EXPECT_EQ(component->outer, &outside);
    EXPECT_EQ(component->parts[0], copy.child("part"));
    EXPECT_EQ(copy.position(), Vec3(1, 2, 3));
}

TEST(SceneClass, AFieldThatRefersToNothingIsNamedBeforeTheProgramEnds) {
    World world;
    Copied &window = SceneObject::create("UI_Shop").add<Copied>();
    EXPECT_DEATH(window.inner->property(), "UI_Shop: Copied::inner refers to no .*Copied");
    EXPECT_DEATH(window.parts[1]->name(), "UI_Shop: Copied::parts refers to no SceneObject");
    EXPECT_DEATH(window.forgotten->name(), "UI_Shop: Copied: a field that is not in its SCENE_FIELDS refers to no SceneObject");
}
