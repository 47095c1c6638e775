// Clicks, touches and keys while the game is busy: they must not start anything behind the loading box or in a closing window.
#include "competition/tournament_windows.h"
#include "foundation/core/string_extension.h"
#include "frontend/ui_login_scene.h"
#include "tests/app/match_end_test.h"

namespace {

class InputWhileBusyTest : public MatchThroughRelayTest {
protected:
    ~InputWhileBusyTest() override { delaysReplies = false; }

    // Delays the server's replies to these requests until `delaysReplies` is false.
    void delayReplies(std::set<APIRequestFunc> requests) {
        delaysReplies = true;
        relay->setReplySender([this, requests](int socket, const ApiRequest &request, const std::string &reply) {
            while (delaysReplies && requests.contains(request.func))
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Relay::send(socket, reply);
        });
    }
    // Stores a won hand that the game still has to send to the server, as if the connection was lost after the last match.
    static void storeUnsentHand() {
        AfterMatch afterMatch = AfterMatch::create(*PlayerData::Share, DateTimeWithZoneHK::Now());
        afterMatch.isOver = true;
        afterMatch.hand = std::make_shared<WonHand>(WonHand{.variant = static_cast<int>(MJ_TYPE::Korvane), .fan = 3, .name = StringExtension::UTF8Encode("Robin"), .pattern = "1", .replay = ""});
        ASSERT_TRUE(afterMatch.save());
    }

    std::atomic<bool> delaysReplies = false;
};

// --- Waiting for the server

TEST_F(InputWhileBusyTest, NoOtherMatchCanBeChosenWhileOneStarts) {
    signUp();
    int coinsBefore = 0;
    const auto delayStart = [&] { // the game sends the hand before it starts the match
        storeUnsentHand();
        delayReplies({APIRequestFunc::Insert_Fan_Temp_Rank_Record});
        coinsBefore = coins();
    };
    const auto enterTournament = [this] {
        auto &page = *UI_MainMenu::Share->window<UI_NamedTourment_Information_Panel>("UI_NamedTourment_Information_Panel");
        page.SetActiveEvent(PlayerData::Share->Get_Nametourment_ActiveEvent(tournamentId()));
        UI_MainMenu::Share->SwitchWindow(page);
        tap("EnterButton");
        ASSERT_TRUE(waitFor([] { return UI_MessageBox::Share->IsOpen(); })) << "the game does not ask for confirmation";
        driver->wait(16); // the player has to wait 15 seconds before the match can be confirmed
        answer<UI_MessageBox>(true);
    };
    const auto enterSpecialEvent = [this] {
        UI_Control::open("UI_SpecialEvent_InputPanel");
        tap("SpecialEvent_InputField");
        driver->type("TEAHOUSE");
        tap("Button_Enter");
    };
    const auto startNextMatchAtTable = [&] {
        delaysReplies = false;
        startMatch();
        endMatchWith({.place = 2, .points = 2500});
        closeFinalPlaces();
        closeResultWindows();
        delayStart();
        topBox()->Yes_btn->click();
        driver->runFrames(3);
    };
    const struct {
        const char *description, *otherButton; // the player presses the second one while the match starts
        SingleGameModeType mode;
        int fee;
        std::function<void()> start;
    } kCases[] = {
        {"free", "S_Mode_Button", SingleGameModeType::Free, 0, [this] { requestMatchIn(kFreeMode); }},
        {"for coins", "J_Mode_Button", SingleGameModeType::Advance, 250, [this] { requestMatchIn(kCoinMode); }},
        {"season", "BackButton", SingleGameModeType::SingleMatch, 250, [this] { requestMatchIn(kSeason); }},
        {"tournament", "BackButton", SingleGameModeType::EventMatch, 0, enterTournament},
        {"special event", "Button_Cancel", SingleGameModeType::EventPlay, 0, enterSpecialEvent},
        {"the next match at the same table", "button", SingleGameModeType::Free, 0, startNextMatchAtTable},
    };
    for (const auto &[description, otherButton, mode, fee, start] : kCases) {
        SCOPED_TRACE(description);
        delayStart();
        start();
        driver->wait(1);
        EXPECT_TRUE(isLoadingBoxOpen());
        if (const SceneObject *button = findVisible(otherButton))
            driver->tap(Vec2(button->position()));
        driver->key(KeyCode::Return);
        driver->wait(1);
        EXPECT_FALSE(topBox()) << "another match is offered";
        if (ButtonBox *box = topBox())
            box->No_btn->click();
        delaysReplies = false;
        ASSERT_TRUE(waitFor([] {
            if (ButtonBox *box = topBox(); box && !isLoadingBoxOpen()) // a message at the start of an event
                box->Yes_btn->click();
            return Playing::share() && Playing::share()->client.gameStart && !isLoadingBoxOpen();
        })) << "the round is not dealt";
        EXPECT_EQ(BattleData::Share->Data->singleGameModeType, mode);
        EXPECT_EQ(coins(), coinsBefore - fee);
        endMatchWith({.place = 4, .points = -2500});
        closeFinalPlaces();
        goHome();
    }
}

// Two fingers that are lifted from the menu bar one after the other open two windows. The replies for the first one arrive when the second
// one has replaced it.
TEST_F(InputWhileBusyTest, AWindowCanBeReplacedWhileItWaitsForTheServer) {
    signUp();
    std::string errors;
    const Log::Sink previousSink = Log::setSink([&](LogLevel level, std::string_view text) { errors += level == LogLevel::Error ? std::string(text) + "\n" : ""; });
    delayReplies({APIRequestFunc::GetShopItemText}); // until delaysReplies is false
    UI_Control::open("UI_Shop");
    ASSERT_TRUE(waitFor([] { return UI_MainMenu::Share->CurrentWindow() == UI_MainMenu::Share->UI_Shop.get() && isLoadingBoxOpen(); }));
    UI_Control::open("UI_Setting");
    driver->wait(1);
    delaysReplies = false;
    EXPECT_TRUE(waitFor([] { return !isLoadingBoxOpen() && !ConnectionManager::Share->isBusy(); }));
    Log::setSink(previousSink);
    EXPECT_EQ(errors, "");
}

// After the login, the game first sends a won hand of the last match, which it could not send before. The server takes long to answer.
TEST_F(InputWhileBusyTest, TheMenuReactsWhileItStillSendsTheLastMatch) {
    signUp();
    storeUnsentHand();
    delayReplies({APIRequestFunc::Insert_Fan_Temp_Rank_Record, APIRequestFunc::HighestFanRankNotification});
    restart();
    tap("Login_Button");
    ASSERT_TRUE(waitFor([] { return isHome() && !isLoadingBoxOpen(); })) << "the player has to wait for the server";
    tap("Button_SingleGame");
    answer<UI_MessageBox>(false); // no tutorial
    EXPECT_TRUE(waitFor([] { return UI_MainMenu::Share->CurrentWindow() == UI_MainMenu::Share->UI_MJ_TYPE.get(); }));
    EXPECT_TRUE(ConnectionManager::Share->isBusy()) << "the hand is not sent";
}

// After the login, the mailbox opens by itself if there is new mail.
TEST_F(InputWhileBusyTest, TheMenuIgnoresTouchesUntilItsMailHasArrived) {
    signUp();
    delayReplies({APIRequestFunc::GetMailList});
    restart();
    tap("Login_Button");
    ASSERT_TRUE(waitFor([] { return isHome() && !LoadingRoot::Share->ISLoading(); }));
    driver->runFrames(20);
    driver->tap(Vec2(findVisible("Button_OnlineGameWithFriend")->position()));
    driver->runFrames(20);
    EXPECT_TRUE(isHome()) << "the mailbox would open over the chosen window";
}

// --- Closing windows

class ClosingWindowTest : public WholeGameTest {
protected:
    enum class InputKind { FingerDownBefore,
                           FingerDownAfter,
                           Mouse,
                           ReturnKey };

    // Presses this position while `close` is called; a finger can touch the screen before or after that.
    void pressWhileClosing(InputKind kind, Vec2 position, const std::function<void()> &close) {
        Input &input = game->loop().input;
        const Vec2 pixels = game->loop().widgets->toPixels(position);
        if (kind == InputKind::FingerDownBefore)
            input.touch(7, TouchPhase::Began, pixels);
        driver->runFrames(1);
        close();
        if (kind == InputKind::FingerDownAfter)
            input.touch(7, TouchPhase::Began, pixels);
        if (kind == InputKind::Mouse)
            input.moveMouse(pixels);
        for (const bool isDown : {true, false}) {
            if (kind == InputKind::Mouse)
                input.mouseButton(0, isDown);
            if (kind == InputKind::ReturnKey)
                input.key(KeyCode::Return, isDown);
            driver->runFrames(1);
        }
        if (kind == InputKind::FingerDownBefore || kind == InputKind::FingerDownAfter)
            input.touch(7, TouchPhase::Ended, pixels);
        driver->runFrames(1);
    }
    // Returns the window's buttons that a finger can reach.
    std::vector<Button *> reachableButtons(const UI_Control &window) const {
        std::vector<Button *> buttons = window.object().componentsBelow<Button>();
        std::erase_if(buttons, [this](const Button *button) {
            return game->loop().widgets->objectAt(Vec2(button->object().position())) != &button->object();
        });
        return buttons;
    }
    void open(WindowManager &windows, UI_Control &window, bool isOverlay) {
        if (windows.CurrentWindow() != &window)
            isOverlay ? windows.OpenWindow(window) : windows.SwitchWindow(window);
        ASSERT_TRUE(waitFor([&] { return windows.CurrentControl_() == &window && !isLoadingBoxOpen(); }));
        driver->runFrames(20);
    }
    // `otherWindows` are those that can replace the window.
    void expectIgnoresInputWhileClosing(WindowManager &windows, UI_Control &window, std::array<Ref<UI_Control>, 3> otherWindows) {
        for (const auto &[kind, isOverlay] : {std::pair(InputKind::FingerDownBefore, false), {InputKind::FingerDownAfter, false}, {InputKind::Mouse, false},
                                              {InputKind::ReturnKey, false}, {InputKind::FingerDownAfter, true}}) {
            SCOPED_TRACE(window.name() + ", input " + std::to_string(static_cast<int>(kind)) + (isOverlay ? ", as an overlay" : ""));
            open(windows, window, isOverlay);
            UI_Control &nextWindow = **std::ranges::find_if(otherWindows, [&](const auto &other) { return other.get() != &window && other.get() != windows.CurrentWindow(); });
            const std::vector<Button *> buttons = reachableButtons(window);
            if (buttons.empty())
                return;
            int clickCount = 0;
            std::vector<CallbackList<>> originalCallbacks;
            for (Button *button : buttons)
                originalCallbacks.push_back(std::exchange(button->clicked, Callback([&] { ++clickCount; })));
            pressWhileClosing(kind, Vec2(buttons.back()->object().position()), [&] { windows.SwitchWindow(nextWindow); });
            EXPECT_EQ(clickCount, 0);
            for (std::size_t i = 0; i < buttons.size(); ++i)
                buttons[i]->clicked = originalCallbacks[i];
            open(windows, nextWindow, false);
        }
        ++testedWindows;
    }

    int testedWindows = 0;
};

// Each window of the login scene and the menu is replaced by one of three others. While it slides out of the screen, a finger, the mouse or
// the Return key presses one of its buttons, which must do nothing.
TEST_F(ClosingWindowTest, IgnoresAllInput) {
    game->loop().input.setUsesScreenKeyboard(false); // then a text field has the focus, and Return would submit it
    ASSERT_TRUE(waitFor([] { return findVisible("Login_Button") && !isLoadingBoxOpen(); }));
    UI_LoginScene &login = *UI_LoginScene::Share;
    for (const Ref<UI_Control> &window : login.windows())
        expectIgnoresInputWhileClosing(login, *window, {login.UI_login, login.UI_SettingLanguage, login.UI_CreateAccount});
    EXPECT_GE(testedWindows, 6);
    testedWindows = 0;
    if (login.CurrentWindow() != login.UI_login.get())
        login.goHome();
    signUp();
    UI_MainMenu &menu = *UI_MainMenu::Share;
    for (const Ref<UI_Control> &window : menu.windows()) {
        const bool isAlwaysOpen = window == menu.UI_GameMenu || window == menu.UI_PlayerInformation;
        const bool needsRoomOrTournament = window == menu.UI_Friend_Online_Room || window == menu.UI_NamedTourment_Information_Panel;
        if (!isAlwaysOpen && !needsRoomOrTournament)
            expectIgnoresInputWhileClosing(menu, *window, {menu.UI_SingleOnlineGame, menu.UI_Setting, menu.UI_Personal});
    }
    EXPECT_GE(testedWindows, 25) << "most windows of the menu were left out";
}

} // namespace
