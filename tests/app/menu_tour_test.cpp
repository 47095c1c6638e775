// Explores the menu like somebody who presses every button that only shows something, and compares what appears there at different times.
#include "engine/platform/device.h"
#include "engine/widgets/popup_list.h"
#include "tests/app/match_end_test.h"
#include "tests/support/scene_description.h"
#include "tests/support/test_client.h"

#include <ranges>

namespace {

// What the player presses one after the other, starting in the home window, for example "MenuButton_Shop" and "Button_ItemPocket".
using Path = std::vector<std::string>;

std::string toText(const Path &path) {
    std::string text = "home";
    for (const std::string &choice : path)
        text += " > " + choice;
    return text;
}

class MenuTourTest : public MatchEndTest {
protected:
    using Views = std::map<Path, SceneDescription>;

    // Visits everything that the player can see in the menu, and returns descriptions of it. Each window is described after everything to which
    // its buttons lead.
    Views exploreMenu(std::size_t maxPathLength) {
        Views views;
        knownTexts_.clear();
        explore({}, maxPathLength, views);
        return views;
    }
    // Visits the same again, but each window before everything to which its buttons lead.
    void expectSameViews(const Views &views) {
        for (const auto &[path, view] : views) {
            EXPECT_TRUE(follow(path)) << "a button is missing: " << toText(path);
            EXPECT_EQ(view.differencesTo(describeMenu()), "") << toText(path);
        }
    }

private:
    static inline const std::string kTab = "tab "; // marks choices after which the same window shows something else

    void explore(const Path &path, std::size_t maxPathLength, Views &views) {
        EXPECT_TRUE(follow(path)) << toText(path);
        if (path.size() < maxPathLength && !topBox() && knownTexts_.insert(textsInFront()).second) {
            const bool isTabOpen = !path.empty() && path.back().starts_with(kTab); // another one would lead to what is known
            for (const auto choices = choicesInFront(); const std::string &choice : std::views::reverse(std::views::keys(choices)))
                if (!isTabOpen || !choice.starts_with(kTab)) {
                    Path longerPath = path;
                    longerPath.push_back(choice);
                    explore(longerPath, maxPathLength, views);
                }
            follow(path);
        }
        views.emplace(path, describeMenu());
    }

    static SceneDescription describeMenu() {
        return SceneDescription({&UI_MainMenu::Share->object(), &UI_MessageBox::Share->object(), &UI_MessageBox_Big::Share->object()});
    }
    static const SceneObject &windowInFront() { return UI_MainMenu::Share->CurrentControl_()->object(); }
    static std::string textsInFront() {
        std::string texts;
        for (const Label *label : windowInFront().componentsBelow<Label>())
            texts += label->text() + "\n";
        return texts;
    }

    // Goes home and presses what the path says. Returns false if something of it does not exist.
    bool follow(const Path &path) {
        while (const ButtonBox *box = topBox()) {
            (box->No_btn->active() ? box->No_btn : box->Yes_btn)->click();
            awaitIdleMenu();
        }
        if (!isHome())
            UI_MainMenu::Share->goHome();
        awaitIdleMenu();
        for (const std::string &name : path) {
            const auto choices = choicesInFront();
            const auto choice = choices.find(name);
            if (choice == choices.end())
                return false;
            const SceneObject *previousWindow = &windowInFront();
            choice->second();
            awaitIdleMenu();
            if (&windowInFront() != previousWindow)
                selectFirstVariant();
        }
        return true;
    }
    // Waits for the server's replies and until nothing moves.
    void awaitIdleMenu() {
        const auto isBusy = [] { return isLoading() || ConnectionManager::Share->isBusy(); };
        for (int idleFrames = 0; idleFrames < 8; ++idleFrames) {
            if (isBusy()) {
                waitFor([&] { return !isBusy(); });
                idleFrames = 0;
            }
            driver->runFrames(1, 0.15);
        }
    }
    // Some windows open with the variant that the player has chosen there before. A path must always lead to the same view.
    void selectFirstVariant() {
        for (PopupList *variants : windowInFront().componentsBelow<PopupList>())
            if (variants->value() != variants->entries().front()) {
                variants->setValue(variants->entries().front());
                awaitIdleMenu();
            }
    }

    // Returns what the player can press in the window in front. If several buttons have the same name, such as the rows of a list, a number
    // is added to it.
    static std::map<std::string, std::function<void()>> choicesInFront() {
        std::map<std::string, std::function<void()>> choices;
        const auto addButtons = [&](const SceneObject &root) {
            for (const Button *button : root.componentsBelow<Button>()) {
                SceneObject &object = button->object();
                if (!button->interactable() || object.component<PopupList>() || doesMoreThanShowing(object.name()))
                    continue;
                const std::string firstName = (isTab(*button) ? kTab : "") + object.name();
                std::string name = firstName;
                for (int number = 2; choices.contains(name); ++number)
                    name = firstName + " " + std::to_string(number);
                choices.emplace(name, [&object] { object.click(); });
            }
        };
        addButtons(windowInFront());
        if (isHome())
            addButtons(UI_MainMenu::Share->UI_GameMenu->object()); // the menu bar
        for (PopupList *variants : windowInFront().componentsBelow<PopupList>())
            for (std::size_t i = 0; i < variants->entries().size(); ++i)
                choices.emplace(kTab + "variant " + std::to_string(i), [variants, i] { variants->setValue(variants->entries()[i]); });
        return choices;
    }
    static bool isTab(const Button &button) {
        const Sprite *look = button.target.get();
        return look && (look->spriteName().ends_with("_on") || look->hasSprite(look->spriteName() + "_on"));
    }
    // Left out are buttons that change a setting, collect or delete something, leave the menu or return to the previous window. A question
    // can appear after any other, and is answered with No.
    static bool doesMoreThanShowing(const std::string &button) {
        static const std::set<std::string> kButtons{"BackButton", "back_button", "Button_Cancel", "MenuButton_Logout_MenuPage", "LanguageSetting_EN_Button", "CompleteButton",
                                                    "Button_Receive", "Button_ReceiveAll", "Button_Delete", "Button_DeleteAll", "OpenRoomButton",
                                                    "Button_OnlineGame", "UI_Player_FanRecord_Replay_Button", "Button_Tutorial", "TableButton"};
        constexpr const char *kOptions[] = {"Button_Setting_", "Button_MJSkins", "Button_MJBackSkins", "Button_MJTableBackGroundSkins", "Button_FingerSkins"};
        return kButtons.contains(button) || std::ranges::any_of(kOptions, [&](const char *option) { return button.starts_with(option); });
    }

    std::set<std::string> knownTexts_; // of the windows that have been explored
};

// The player has played, looked at the menu in English and changed the language. What the menu shows then must be the same after the next
// login, when the game fetches everything again, has never been in another language, and the player looks at the windows in another order.
TEST_F(MenuTourTest, EverythingLooksTheSameAfterTheNextLoginAndInAnotherOrder) {
    struct : Device {
        bool openAddress(std::string_view) const override { return true; } // opens no browser
    } device;
    const ScopedReplacement<Device> deviceReplacement(device);
    signUp();
    for (const auto &[name, variant, hand] : {std::tuple("Ann", MJ_TYPE::Korvane, k30FanHand), {"Ben", MJ_TYPE::Korvane, k11FanHand}, {"Cho", MJ_TYPE::CANTON, k7FanHand}}) {
        TestClient player(serverProcess.port(), name);
        player.call(APIRequestFunc::Insert_Fan_Temp_Rank_Record, joinPayload(variant, StringExtension::UTF8Encode(name), hand.fan, 1, BattleData::encode(createWonMatch(hand.tiles, player.id, variant))));
    }
    const auto winMatch = [this] {
        endMatchWith({.place = 1, .points = 4200});
        closeFinalPlaces();
        goHome();
    };
    startMatchIn(kSeason);
    winMatch();
    exploreMenu(2); // also reads the news and the mail that comes after the first match, which look different from then on
    startTournamentMatch();
    winMatch();
    PlayerData::Share->mjtypelvrank_RefeshTime.clear(); // the levels are only fetched once an hour
    UI_Control::open("UI_SettingLanguage");
    tap("LanguageSetting_CN_Button");
    answer<UI_MessageBox>(true);
    ASSERT_TRUE(waitFor([] { return UI_MainMenu::Share->CurrentWindow() == UI_MainMenu::Share->UI_Setting.get() && !isLoadingBoxOpen(); }));
    const Views views = exploreMenu(4);

    language.clear(); // the game starts in the language that the player has chosen
    signInAgain();
    expectSameViews(views);
}

} // namespace
