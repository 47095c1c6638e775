// A person goes through the whole specimen: with a mouse, with a finger, and with a remote's keys alone. Nothing is called
// that these could not reach.
#include "app/game.h"
#include "foundation/ui/loading_root.h"
#include "foundation/ui/message_boxes.h"
#include "foundation/ui/sound_manager.h"
#include "foundation/ui/ui_mouse.h"
#include "foundation/ui/user_setting.h"
#include "tests/specimen/boxes.h"
#include "tests/specimen/options.h"
#include "tests/specimen/ranks.h"
#include "tests/specimen/specimen_root.h"
#include "tests/specimen/windows.h"
#include "tests/support/scene_player.h"

#include <filesystem>

namespace {

enum class With { Mouse, Finger, Keys };

GameChoice choiceOf(With with, const std::string &storage) {
    GameChoice choice;
    choice.scene = "Specimen_Logo";
    choice.tv = with == With::Keys;
    choice.storage = storage;
    choice.options.picture = GameOptions::None;
    choice.options.width = 1920;
    choice.options.height = 1080;
    choice.options.assets = {SPECIMEN_ASSETS};
    return choice;
}

class Person : public ScenePlayer {
public:
    Person(Game &game, With with) : ScenePlayer(game.loop()), with_(with) {}

    // Waits for what must come by itself.
    template <class Condition>
    void await(const char *what, Condition condition) {
        for (int left = 300; !condition(); frames(1))
            if (--left == 0)
                throw std::runtime_error(std::string("waited in vain for ") + what + " in " + window());
    }
    std::string window() {
        const SpecimenRoot *root = game.world.find<SpecimenRoot>();
        return root && root->CurrentWindow() ? root->CurrentWindow()->name() : "";
    }
    void awaitWindow(const char *name) {
        await(name, [&] { return window() == name && !LoadingRoot::Share->ISLoading(); });
        wait(0.5); // it has slid in
    }
    SceneObject &seen(std::string_view name) {
        SceneObject *object = game.world.findObject(name);
        if (!object)
            throw std::runtime_error("there is no " + std::string(name) + " to be seen in " + window());
        return *object;
    }

    void choose(std::string_view name) { choose(seen(name)); }
    void choose(const SceneObject &object) {
        if (with_ == With::Keys)
            return chooseWithKeys(object);
        // A card that is out of view is brought into it first.
        while (std::abs(object.position().x) > 860) {
            const float way = object.position().x > 0 ? 1 : -1;
            if (with_ == With::Finger)
                drag({way * 230, -230}, {way * -230, -230});
            else
                press(Vec2(seen(way > 0 ? "RightButton" : "LeftButton").position()));
            wait(0.6);
        }
        press(Vec2(object.position()));
        wait(0.5);
    }
    void open(const char *name) {
        choose("To_" + std::string(name));
        awaitWindow(name);
    }
    void back() { choose("BackButton"); }
    void answer(const ButtonBox &box, bool yes) {
        await("a box", [&] { return box.IsOpen(); });
        wait(0.7); // it takes the focus once it has settled
        choose(yes ? *box.Yes_btn : *box.No_btn);
        EXPECT_FALSE(box.IsOpen());
    }
    void readOn() {
        if (with_ == With::Keys) {
            key(KeyCode::DownArrow); // from the back button
            return key(KeyCode::RightArrow);
        }
        if (with_ == With::Finger)
            return drag({0, -200}, {0, 250});
        game.input.moveMouse(game.widgets->toPixels({0, 0}));
        frames(1);
        game.input.turnWheel(-4);
        frames(2);
        await("the list to rest", [&] { return !game.world.find<UI_Ranks>()->InfiniteScrollView->component<ScrollView>()->isDragging(); });
    }

private:
    void press(Vec2 place) {
        if (with_ == With::Finger)
            return tap(place);
        game.input.moveMouse(game.widgets->toPixels(place));
        for (const bool down : {true, false}) {
            game.input.mouseButton(0, down);
            frames(2);
        }
    }
    // Looks where the pointer stands and goes towards the target.
    void chooseWithKeys(const SceneObject &object) {
        for (int steps = 0; steps < 60; ++steps) {
            const Vec2 way = Vec2(object.position()) - Vec2(UI_Mouse::cursor()->position());
            if (std::abs(way.y) > 30)
                key(way.y > 0 ? KeyCode::UpArrow : KeyCode::DownArrow);
            else if (std::abs(way.x) > 30)
                key(way.x > 0 ? KeyCode::RightArrow : KeyCode::LeftArrow);
            else {
                key(KeyCode::Return);
                wait(0.5);
                return;
            }
            wait(0.1);
        }
        throw std::runtime_error("no arrow leads to " + object.name());
    }
    With with_;
};

class Specimen : public testing::TestWithParam<With> {
protected:
    Specimen() { std::filesystem::create_directories(storage_); }
    ~Specimen() override { std::filesystem::remove_all(storage_); }

    const std::string storage_ = (std::filesystem::temp_directory_path() / ("specimen-" + std::to_string(::getpid()) + "/")).string();
};

void enter(Person &person) {
    person.awaitWindow("UI_Door");
    person.choose("Enter");
    person.awaitWindow("UI_Home");
    EXPECT_FALSE(person.seen("LoadingRoot").child("LoadingObjectTweening")->active());
}

void readTheList(Person &person) {
    person.open("UI_Ranks");
    const UIInfiniteScrollView &list = *person.game.world.find<UI_Ranks>()->InfiniteScrollView;
    EXPECT_EQ(list.VirtualItems.size(), 1000u);
    person.readOn();
    EXPECT_FALSE(list.VirtualItems[1]->Content);
    const auto shown = std::ranges::find_if(list.VirtualItems, [](const auto &item) { return std::abs(item->object().position().y) < 60; });
    person.choose((*shown)->object());
    EXPECT_EQ(UI_MessageBox::Share->Info_text->text(), "No. " + std::to_string(shown - list.VirtualItems.begin() + 1));
    person.answer(*UI_MessageBox::Share, true);
    person.back();
}

void keepThePromise(Person &person) {
    person.open("UI_Promise");
    person.back();
    person.answer(*UI_MessageBox::Share, true);
    EXPECT_EQ(person.window(), "UI_Promise");
    person.choose("Tick");
    person.back();
    person.awaitWindow("UI_Home");
}

void answerEveryBox(Person &person, With with) {
    person.open("UI_Boxes");
    const auto answered = [&] { return person.game.world.find<UI_Boxes>()->Answer->text(); };
    for (const auto &[choice, yes, answer] : {std::tuple("Choice0", true, "YES"), {"Choice1", false, "CANCEL"}, {"Choice2", false, "NO"}, {"Choice3", true, "RETRY"}}) {
        person.choose(choice);
        person.answer(*UI_MessageBox::Share, yes);
        EXPECT_NE(answered().find(answer), std::string::npos) << answered();
    }
    person.choose("Choice4");
    person.wait(5.5); // its countdown
    person.answer(*UI_MessageBox::Share, true);
    person.choose("Choice5");
    person.wait(0.7);
    if (with == With::Keys) // never lead to the third
        person.answer(*UI_MessageBox_Big::Share, true);
    else
        person.choose("Third_btn");
    EXPECT_NE(answered().find(with == With::Keys ? "RETRY" : "OTHER"), std::string::npos);
    person.choose("Choice6");
    person.answer(*UI_MessageBox_Quit::Share, false);
    person.choose("Choice7");
    person.wait(1);
    person.choose("Choice8");
    person.answer(*UI_TutorialBox::Share, true);
    person.choose("Choice9");
    person.choose("Name");
    person.type("Avery");
    person.key(KeyCode::Return);
    person.choose("Confirm");
    EXPECT_NE(answered().find("Avery"), std::string::npos);
    person.back();
}

TEST_P(Specimen, isPlayedThrough) {
    GameChoice choice = choiceOf(GetParam(), storage_);
    choice.language = "en-US";
    Game game(choice);
    Person person(game, GetParam());
    enter(person);
    readTheList(person);
    keepThePromise(person);
    answerEveryBox(person, GetParam());
    person.open("UI_TableView");
    person.choose("Deal");
    person.back();
    person.awaitWindow("UI_Home");
    person.choose("To_UI_Shop"); // is not ready
    person.answer(*UI_MessageBox::Share, true);
    person.open("UI_Widgets");
    person.choose("Accent");
    person.back();
    person.awaitWindow("UI_Home");
    person.open("UI_Choices");
    person.choose("Locked");
    person.back();
    person.awaitWindow("UI_Home");
    person.key(KeyCode::Escape);
    person.answer(*UI_MessageBox_Quit::Share, true);
    EXPECT_TRUE(game.loop().world.quitting());
}

// Settings take effect at once, everywhere, and are there again when the game is.
TEST_P(Specimen, keepsItsSettings) {
    {
        Game game(choiceOf(GetParam(), storage_));
        Person person(game, GetParam());
        enter(person);
        person.open("UI_Options");
        const Label &title = *person.game.world.find<UI_Options>()->object().componentsBelow<Label>().front();
        for (const auto &[language, text] : {std::pair("Languages2", "Settings"), {"Languages1", "設定"}, {"Languages2", "Settings"}}) {
            person.choose(language);
            EXPECT_EQ(title.text(), text);
        }
        person.choose("Mute");
        EXPECT_TRUE(UserSetting::Share->BGM->muted());
        EXPECT_TRUE(SoundManager::share->component<AudioSource>()->muted());
        person.choose("Music");
        EXPECT_FALSE(UserSetting::Share->BGM->muted());
        EXPECT_FALSE(person.get<Toggle>("Mute").value());
    }
    Game game(choiceOf(GetParam(), storage_));
    EXPECT_EQ(game.loop().words.language(), "en-US");
    Person person(game, GetParam());
    enter(person);
    EXPECT_TRUE(SoundManager::share->component<AudioSource>()->muted());
    EXPECT_FALSE(UserSetting::Share->BGM->muted());
}

INSTANTIATE_TEST_SUITE_P(With, Specimen, testing::Values(With::Mouse, With::Finger, With::Keys), [](const auto &info) {
    return std::string(info.param == With::Mouse ? "aMouse" : info.param == With::Finger ? "aFinger" : "keysAlone");
});

} // namespace
