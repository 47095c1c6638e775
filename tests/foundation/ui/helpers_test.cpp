#include "engine/stage/mesh_renderer.h"
#include "engine/widgets/collider.h"
#include "engine/widgets/particles.h"
#include "foundation/core/build_settings.h"
#include "foundation/ui/custom_extension.h"
#include "foundation/ui/localised_widgets.h"
#include "foundation/ui/message_boxes.h"
#include "foundation/ui/object_pool.h"
#include "foundation/ui/page_dots.h"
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

class Waker : public Component {
public:
    Vec3 wokeAt{0};
    void onCreate() override { wokeAt = object().position(); }
};
SCENE_CLASS(Waker)

TEST(SceneTree, copiesWakeUpInTheirPlace) {
    ScenePlayer player;
    player.show("<scene><object name='shelf' at='10 0'><object name='book' at='1 2' class='Waker'/></object></scene>");
    SceneObject &copy = CustomExtension::Instantiate(player.object("book"));
    EXPECT_EQ(copy.component<Waker>()->wokeAt, Vec3(11, 2, 0));
    EXPECT_EQ(copy.parent(), nullptr);
    EXPECT_EQ(copy.name(), "book");
    EXPECT_EQ(CustomExtension::Instantiate(copy, Vec3(5)).component<Waker>()->wokeAt, Vec3(5));
}

class Sparks : public Particles {
public:
    Sparks() {
        rate = 0;
        burst = 3;
        playOnStart = false;
    }
    std::size_t flying() {
        std::vector<WidgetQuad> quads;
        build(quads);
        return quads.size();
    }
};
SCENE_CLASS(Sparks)

TEST(SceneTree, switchesWhatIsBelow) {
    ScenePlayer player;
    player.show("<scene><object name='root' class='BoxCollider'><object name='button' class='BoxCollider'/><object name='tile'/>"
                "<object name='glow' class='Sparks'><object name='core' class='Sparks'/></object></object></scene>");
    SceneObject &root = player.object("root");
    SolidCollider &tile = player.object("tile").add<SolidCollider>();
    EXPECT_EQ(CustomExtension::GetFrontMostCollider(root), &player.get<BoxCollider>("button"));
    tile.object().setPosition(Vec3(0, 0, -1));
    EXPECT_EQ(CustomExtension::GetFrontMostCollider(root), &tile);
    CustomExtension::SetDescendantCollider(root, false);
    EXPECT_FALSE(tile.enabled() || player.get<BoxCollider>("button").enabled());
    EXPECT_TRUE(root.component<BoxCollider>()->enabled());

    CustomExtension::PlayDescendantParticle(root);
    EXPECT_EQ(player.get<Sparks>("core").flying(), 3u) << "once, though it also plays with the glow";
    CustomExtension::PauseDescendantParticle(root);
    CustomExtension::PlayDescendantParticle(root);
    EXPECT_EQ(player.get<Sparks>("glow").flying(), 3u) << "it goes on and does not begin anew";
}

TEST(ObjectPools, handOutWhatCameBackFirst) {
    ScenePlayer player;
    player.show("<scene><object name='row'/><object name='card'/></scene>");
    SceneObject &row = player.object("row"), &card = player.object("card");
    ObjectPoolManager &pools = ObjectPoolManager::Share();
    SceneObject &stray = pools.Generate(row);
    EXPECT_TRUE(stray.active() && !stray.parent());
    EXPECT_EQ(pools.object().child("row")->childCount(), 29u);

    pools.Recycle(card, stray); // cards have no pool yet
    EXPECT_TRUE(stray.active());
    pools.AddPool(card, 2);
    pools.AddPool(card, 9);
    EXPECT_EQ(pools.object().child("card")->childCount(), 2u);
    SceneObject &first = pools.Generate(card), &second = pools.Generate(card);
    pools.Recycle(card, second);
    pools.Recycle(card, first);
    EXPECT_FALSE(first.active());
    EXPECT_EQ(&pools.Generate(card), &second);
    EXPECT_EQ(&pools.Generate(card), &first);

    SceneObject &late = SceneObject::create("late");
    late.add<ObjectPoolManager>();
    EXPECT_EQ(late.component<ObjectPoolManager>(), nullptr);
    EXPECT_EQ(&ObjectPoolManager::Share(), &pools);
    card.destroy();
    pools.AddPool(row, 1);
    EXPECT_EQ(pools.object().child("card"), nullptr) << "a pool ends with its template";
}

TEST(ObjectPools, ofPlainObjectsHandOutWhatCameBackLast) {
    using Texts = ObjectPool<std::string>;
    Texts::Warmup(2);
    EXPECT_EQ(Texts::GetSize(), 2);
    auto a = Texts::Claim(), b = Texts::Claim();
    const std::string *last = b.get();
    Texts::Release(a);
    Texts::Release(b);
    Texts::Release(b); // it is back already
    EXPECT_EQ(Texts::GetSize(), 2);
    EXPECT_EQ(Texts::Claim().get(), last);
    Texts::Clear();
    EXPECT_EQ(Texts::GetSize(), 0);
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

TEST(Dots, showTheirPage) {
    ScenePlayer player;
    player.show("<scene><page_dots name='dots' count='3'/></scene>");
    PageDots &dots = player.get<PageDots>("dots");
    const auto seen = [&] {
        std::string names;
        for (const Sprite *dot : dots.object().componentsBelow<Sprite>())
            names += dot->spriteName() + " ";
        return names;
    };
    EXPECT_EQ(seen(), "dot_on dot dot ");
    dots.setPage(1);
    EXPECT_EQ(seen(), "dot dot_on dot ");
    dots.setCount(2);
    EXPECT_EQ(seen(), "dot dot_on ");
    dots.setCount(4);
    EXPECT_EQ(seen(), "dot dot_on dot dot ");
}

} // namespace
