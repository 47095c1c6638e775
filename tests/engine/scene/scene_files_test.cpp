#include "engine/scene/scene_class.h"
#include "engine/scene/scene_files.h"
#include "engine/scene/world.h"

#include <gtest/gtest.h>

#include <map>

namespace {

struct TestText : Component {
    std::string text;
    float size = 0;
};
struct TestWindow : Component {
    Ref<TestText> caption;
    Ref<SceneObject> BackButton;
    std::vector<Ref<TestText>> row;
    Ref<TestText> badge;
    bool createdWithCaption = false;
    void onCreate() override { createdWithCaption = caption != nullptr; }
};
SCENE_FIELDS(TestText, text, size)
SCENE_FIELDS(TestWindow, caption, BackButton, row)
SCENE_OPTIONAL(TestWindow, badge)
SCENE_ELEMENT("testtext", "TestText")

class SceneFilesTest : public testing::Test {
protected:
    World world_;
    std::map<std::string, std::string> files_{
        {"templates/back.xml", "<template label='?' size='20'><object><testtext name='caption' text='{label}' size='{size}'/>"
                               "<content/></object></template>"},
        {"templates/bare.xml", "<template><object/></template>"},
        {"templates/typo.xml", "<!-- a comment -->\n<template label='{lable}'/>"},
    };
    SceneFiles sceneFiles_{[this](const std::string &path) -> std::optional<std::string> {
        const auto file = files_.find(path);
        return file == files_.end() ? std::nullopt : std::optional(file->second);
    }};
};

// The class TestWindow has the fields caption, BackButton, row (a list) and badge (optional). The element <back> is a template, which
// contains another object named "caption" and places its children beside it.
TEST_F(SceneFilesTest, BindsTheFieldsOfAWindowToObjectsInItsTree) {
    auto scene = sceneFiles_.parse(R"(<scene>
        <object name="UI_Test" class="TestWindow" at="10 20">
          <testtext name="caption" text="Title"/>
          <back name="BackButton" label="Back" at="1 2 3"><testtext name="inside"/></back>
          <object><testtext name="row0"/><testtext name="row1"/></object>
        </object></scene>)",
                                   "test.xml");
    ASSERT_EQ(scene.errors, std::vector<std::string>{});
    SceneObject &object = world_.add(std::move(scene.objects.at(0)));
    const TestWindow *window = object.component<TestWindow>();
    EXPECT_TRUE(window->createdWithCaption);
    EXPECT_EQ(window->caption->text, "Title"); // not the caption inside the template
    EXPECT_EQ(window->row.size(), 2u);
    EXPECT_EQ(window->BackButton->localPosition(), Vec3(1, 2, 3));
    EXPECT_EQ(window->BackButton->child("caption")->component<TestText>()->text, "Back");
    EXPECT_EQ(window->BackButton->child("caption")->component<TestText>()->size, 20);
    EXPECT_TRUE(window->BackButton->child("inside"));
    EXPECT_FALSE(window->badge);
}

TEST_F(SceneFilesTest, ErrorsNameTheFileAndLine) {
    const struct {
        const char *xml, *error;
    } cases[] = {
        {"<scene>\n<object class='TestWindow' name='W'><testtext name='caption'/><testtext name='caption'/>"
         "<object name='BackButton'/><testtext name='row0'/></object></scene>",
         "f.xml:2: W: there is more than one object \"caption\""},
        {"<scene><object class='TestWindow' name='W'><object name='caption'/><object name='BackButton'/>"
         "<testtext name='row0'/></object></scene>",
         "f.xml:1: W: the object \"caption\" has no component of the field's type"},
        {"<scene>\n\n<testtext size='big'/></scene>", "f.xml:3: \"big\" is not a valid value for \"size\""},
        {"<scene><object layer='32'/></scene>", "f.xml:1: \"32\" is not a valid value for \"layer\""},
        {"<scene><testtext colour='1'/></scene>", "f.xml:1: the object has no field \"colour\""},
        {"<scene><back/></scene>", "f.xml:1: the attribute \"label\" is required"},
        {"<scene><bare><object/></bare></scene>", "f.xml:1: the template \"bare\" has no <content/> for child elements"},
        {"<scene><typo/></scene>", "templates/typo.xml:2: unknown parameter in \"{lable}\""},
        {"<scene><bach/></scene>", "f.xml:1: there is no element or template \"bach\""},
        {"<scene><object></scene>", "f.xml:1: Start-end tags mismatch"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(sceneFiles_.parse(c.xml, "f.xml").errors, std::vector<std::string>{c.error});
    EXPECT_EQ(sceneFiles_.createScene("Nowhere").errors.size(), 1u);
}

} // namespace
