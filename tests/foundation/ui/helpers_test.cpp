#include "foundation/core/build_settings.h"
#include "foundation/ui/custom_extension.h"
#include "foundation/ui/localised_widgets.h"
#include "foundation/ui/message_boxes.h"
#include "foundation/ui/player_settings.h"
#include "foundation/ui/ui_list_panel.h"
#include "foundation/ui/widget_helpers.h"
#include "tests/support/scene_player.h"

namespace {

TEST(SceneTree, isWalkedLevelByLevelAndSearchedByNames) {
    ScenePlayer player;
    player.show("<scene><object name='root'><object name='A'><object name='A1'/><object name='A2'/></object><object name='B'><object name='B1'/></object></object></scene>");
    std::string seen;
    CustomExtension::BreathFirstSearch(player.object("root"), [&](SceneObject &object, int depth, int index) {
        seen += object.name() + std::to_string(depth) + std::to_string(index) + " ";
    });
    EXPECT_EQ(seen, "A10 B11 A120 A221 B120 ");
    SceneObject &inner = player.object("B1");
    EXPECT_EQ(CustomExtension::FindObject_FullPath("root/B/B1"), &inner);
    EXPECT_EQ(CustomExtension::FindObject_FullPath("root"), nullptr);
    EXPECT_EQ(CustomExtension::RelativePath(inner, player.object("root")), "B/B1");
    EXPECT_EQ(CustomExtension::RelativePath(inner, player.object("A")), std::nullopt);
    EXPECT_EQ(CustomExtension::FullName(inner), "root/B/B1");
    const auto above = CustomExtension::GetAncestors(inner);
    EXPECT_EQ(above, (std::vector{&player.object("B"), &player.object("root")}));
    EXPECT_EQ((CustomExtension::GetMethodName<&Button::onClick, &CustomExtension::FullName>()), "Button::onClickCustomExtension::FullName");
    EXPECT_EQ(CustomExtension::EnumToInt(2.5), 2);
    EXPECT_EQ(CustomExtension::EnumToInt(3.5), 4);
    EXPECT_EQ(CustomExtension::EnumToInt(1e12), std::nullopt);
}

TEST(UI_Layout, spreadsWhatIsThereAcrossTheScreen) {
    ScenePlayer player;
    player.show("<scene><object name='spread' class='UI_Layout'/></scene>");
    UI_Layout &layout = player.get<UI_Layout>("spread");
    std::vector<RelativeScreenPosition *> places;
    for (int i = 0; i < 5; ++i) {
        places.push_back(&SceneObject::create("item" + std::to_string(i)).add<RelativeScreenPosition>());
        layout.ObjectOrdering.push_back(&places.back()->object());
    }
    layout.MarginX = 0.1f;
    layout.SyncLayout();
    EXPECT_FLOAT_EQ(places[4]->X, 0.9f);
    layout.ObjectOrdering[2] = nullptr; // takes no place
    layout.SyncLayout();
    EXPECT_FLOAT_EQ(places[3]->X, 0.5f);
    EXPECT_FLOAT_EQ(places[4]->X, 0.7f);
    layout.ObjectOrdering.resize(1);
    layout.SyncLayout();
    EXPECT_FLOAT_EQ(places[0]->X, 0.5f);
}

TEST(UIElement, findsItsPartsAndAButtonCallsWhatWasRegistered) {
    ScenePlayer player;
    player.show(R"(<scene><object name='news' class='UIElement' EntryID='7'><button name='Buttons0' size='200 80'/><label name='Outlines0' text='a'/>
        <object name='SubLists0'><object name='x' class='UIElement'/><label name='y'/><object name='z' class='UIElement'/></object></object></scene>)");
    UIElement &element = player.get<UIElement>("news");
    EXPECT_EQ(element.EntryID, 7);
    EXPECT_EQ(element.Outlines.size(), 1u);
    ASSERT_EQ(element.SubLists.size(), 1u);
    ASSERT_EQ(element.SubLists[0].UIElements.size(), 2u);
    EXPECT_EQ(element.SubLists[0].UIElements[1]->name(), "z");

    element.AddAction(0, [](UIElement &self) { ++self.IntValue; });
    Panova_Extension::RegButtonEvent(&element.Buttons[0]->object(), &element, ButtonMessage::Trigger::OnRelease, &UIElement::ResetActions);
    Panova_Extension::RegButtonEvent(&element.Buttons[0]->object(), &element, ButtonMessage::Trigger::OnClick, &UIElement::OnClick, 0);
    player.tap("Buttons0");
    EXPECT_EQ(element.IntValue, 1);
    element.Buttons[0]->setInteractable(false);
    player.tap("Buttons0");
    EXPECT_EQ(element.IntValue, 1);
}

TEST(PlayerSettings, keepFlagsAndHideWhatIsSecret) {
    ScenePlayer player;
    const BuildSettings settings = BuildSettings::fromFile(ASSETS "settings.txt");
    BuildSettings::setCurrent(&settings);
    EXPECT_FALSE(PlayerSettingsExtension::GetFlag(FlurryLogEvent::Mail));
    PlayerSettingsExtension::SetFlag(FlurryLogEvent::Mail, true);
    EXPECT_TRUE(PlayerSettingsExtension::GetFlag(FlurryLogEvent::Mail));
    EXPECT_EQ(PlayerSettingsExtension::GetInt(AdPacingKey::NAS_QuitGameDropOut, -1), -1);

    SaveData &save = SaveData::share();
    player.frames(1);
    save.save();
    save.gameCounter = 0;
    Preferences::current().set("autoPlay", 1);
    bool plays = false;
    SaveData::setTableSwitches = [&](const SaveData::TableSwitches &kept) { plays = kept.autoPlay && !kept.AIDebug; };
    save.load();
    SaveData::setTableSwitches = nullptr;
    EXPECT_TRUE(plays);
    EXPECT_EQ(SaveData::share().gameCounter, 1);
    save.saveDeck("1#2#3");
    save.savelog("12::3#4");
    save.savelog("13::0#5");
    EXPECT_EQ(save.resume(), "0@1#2#3@12:3#4;13:0#5;");
    EXPECT_EQ(Preferences::current().text("Deck").find("1#2"), std::string::npos);
    Preferences::current().set("Deck", std::string_view("tampered"));
    EXPECT_EQ(save.resume(), "0@@12:3#4;13:0#5;");
    BuildSettings::setCurrent(nullptr);
}

TEST(LocalisedWidgets, followTheLanguage) {
    ScenePlayer player;
    player.game.words.addTable("key\tzh-TW\ten-US\nHello\t你好\tHello there\nFlags\tui\tnowhere\n", "test");
    player.show("<scene><label name='greeting' class='SL_PanovaLabel' localizedKey='Hello'/>"
                "<sprite name='flag' atlas='icons' sprite='accent' class='SL_PanovaSpriteAtlas' localizedKey='Flags'/></scene>");
    EXPECT_EQ(player.get<Sprite>("flag").atlasName(), "ui");
    EXPECT_EQ(player.get<Label>("greeting").text(), "你好");
    player.game.words.setLanguage("en-US");
    EXPECT_EQ(player.get<Label>("greeting").text(), "Hello there");
    EXPECT_EQ(player.get<Sprite>("flag").atlasName(), "ui"); // there is no other
}

constexpr const char *kBox = R"(<scene><panel name='box' class='UI_MessageBox'><touch name='BlockingCollider' size='4000 4000'/>
    <label name='Title_text'/><label name='Info_text'/>
    <button name='Yes_btn' size='200 80'><label name='Yes_label'/></button><button name='No_btn' size='200 80'><label name='No_label'/></button></panel></scene>)";

// Whoever holds something back until the answer is always told how it ended.
TEST(MessageBox, tellsItsAnswerOrThatThereWasNone) {
    ScenePlayer player;
    player.show(kBox);
    UI_MessageBox *box = UI_MessageBox::Share;
    ASSERT_TRUE(box);
    std::string told;
    const auto show = [&](const char *question) {
        box->Show(question, "", UIMessageBoxButtons::YesNo, [&] { told += "yes "; }, [&] { told += "no "; });
        box->OnClosedWithoutAnswer([&] { told += "none "; });
        player.wait(0.5);
    };
    show("first");
    player.tap("Yes_btn");
    EXPECT_FALSE(box->IsOpen());
    show("second");
    show("third"); // takes the second one's place
    player.tap("No_btn");
    show("fourth");
    box->Close();
    player.wait(0.5);
    EXPECT_EQ(told, "yes none no none ");
}

struct Row {
    int number;
};
class TestRow : public UIDisplayItem {
public:
    void Refresh() override {
        if (const auto row = record<Row>())
            component<Label>()->setText(std::to_string(row->number));
    }
};
class TestList : public UI_ListPanel {
public:
    void fill(int count) {
        DataList.clear();
        for (int i = 0; i < count; ++i)
            DataList.emplace_back(std::make_shared<Row>(i));
        Refresh();
    }
    int pages() const { return totalpage; }
};
SCENE_CLASS(TestRow)
SCENE_CLASS(TestList)

TEST(List, ofAThousandRowsHasOnlyThoseInSight) {
    ScenePlayer player;
    player.show(R"(<scene><panel name='list' class='TestList' active='false' at='0 -1100'><endless name='InfiniteScrollView' view='600 500' axis='vertical' ItemOuterWidth='600'
        ItemOuterHeight='100' ColumnCount='1'><object name='FirstItemPosition' at='0 200'/><object name='TopLeftPosition' at='-300 250'/>
        <object name='BottomRightPostion' at='300 -250'/><object name='holder'><label name='DisplayItem' class='TestRow' text='?'/></object>
        <object name='VirtualItem' class='UIVirtualItem'/></endless></panel></scene>)");
    TestList &list = player.get<TestList>("list");
    list.fill(1000); // before its window was ever open
    list.object().setActive(true);
    player.frames(2);
    list.object().setLocalPosition(Vec3(0)); // it has slid in
    const auto shown = [&] {
        int rows = 0;
        for (const auto &item : list.InfiniteScrollView->VirtualItems)
            rows += item->Content != nullptr;
        return rows;
    };
    EXPECT_GE(list.pages(), 1000 / 6);
    EXPECT_LE(shown(), 10);
    list.InfiniteScrollView->MovePanel(0, 50'000);
    player.frames(3);
    EXPECT_LE(shown(), 10);
    const auto &middle = list.InfiniteScrollView->VirtualItems[502];
    ASSERT_TRUE(middle->Content);
    EXPECT_EQ(middle->Content->component<Label>()->text(), "502");
    list.fill(3);
    player.frames(2);
    EXPECT_EQ(shown(), 3);
}

} // namespace
