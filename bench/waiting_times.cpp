// Measures how long a player waits on the way from the login through the menu to the table and the rankings, until the next button can be
// pressed. All frames are drawn.
//
//     bench_waiting_times [HOST:PORT]      a server with other players; by default, the game starts a local server with only one player
#include "app/game.h"
#include "competition/ranking_windows.h"
#include "connection/connection_manager.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"
#include "foundation/ui/loading_box.h"
#include "foundation/ui/loading_root.h"
#include "foundation/ui/message_boxes.h"
#include "frontend/ui_login_scene.h"
#include "frontend/ui_main_menu.h"
#include "table/playing.h"
#include "tests/support/temporary_storage.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <thread>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;

double since(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

class PlayerDriver {
public:
    explicit PlayerDriver(GameLoop &game) : game_(game) {}

    // Runs the game until the condition holds and returns the seconds that it took.
    template <class Condition>
    double waitFor(const char *what, Condition condition) {
        constexpr double kTimeout = 30, kFrameTime = 1.0 / 60;
        const auto start = Clock::now();
        while (!condition()) {
            if (since(start) > kTimeout)
                throw std::runtime_error(std::string("timeout while waiting for ") + what);
            const auto before = Clock::now();
            game_.step(std::max(lastFrameTime_, kFrameTime));
            if (const double remaining = kFrameTime - since(before); remaining > 0)
                std::this_thread::sleep_for(std::chrono::duration<double>(remaining));
            lastFrameTime_ = since(before);
        }
        return since(start);
    }
    // Returns whether no loading box or loading screen blocks the player.
    static bool canPress() {
        return !UI_LoadingBox::Share->IsOpen() && !LoadingRoot::Share->ISLoading();
    }
    void press(const char *name) {
        SceneObject *object = nullptr;
        waitFor(name, [&] { return canPress() && (object = game_.world.findObject(name)); });
        object->click();
    }
    void answer(bool yes) {
        waitFor("a question", [] { return UI_MessageBox::Share->IsOpen(); });
        (yes ? UI_MessageBox::Share->Yes_btn : UI_MessageBox::Share->No_btn)->click();
    }
    double waitForMenu() {
        return waitFor("the menu", [] { return UI_MainMenu::Share && UI_MainMenu::Share->CurrentWindow() && canPress(); });
    }

    double measureFrame() {
        const auto before = Clock::now();
        game_.step(1.0 / 60);
        return since(before);
    }

private:
    GameLoop &game_;
    double lastFrameTime_ = 0;
};

void signUp(PlayerDriver &player) {
    player.press("Login_Button");
    player.press("LanguageSetting_EN_Button");
    player.press("Guess_Login_Button");
    player.waitFor("the name", [] { return World::current().findObject("PlayerNameLabelField"); });
    World::current().findObject("PlayerNameLabelField")->component<TextInput>()->setValue("R" + std::to_string(::getpid()));
    player.press("Button_Create");
    player.waitForMenu();
}

long countRows(const RankingList &list) {
    return std::ranges::count_if(list.object().componentsBelow<RankingRow>(), [](const RankingRow *row) { return row->object().active() && row->VirtualItem; });
}

// Measures how long a ranking takes to appear: when the server sends it, and when the player returns to it from another tab and the game
// already has it. Then scrolls through it.
void measureRankings(PlayerDriver &player) {
    player.press("MenuButton_Ranking");
    player.waitFor("the rankings", [] { return World::current().findObject("Button_Rank_Lv_Highest") && PlayerDriver::canPress(); });
    RankingList &list = *dynamic_cast<RankingTabs &>(*UI_MainMenu::Share->CurrentWindow()).List;
    player.press("Button_Rank_Lv_Highest");
    std::printf("a ranking from the server               %.2f s, including the loading box\n", player.waitFor("the ranking", [&] {
        return PlayerDriver::canPress() && !ConnectionManager::Share->isBusy() && !UI_MessageBox::Share->IsOpen();
    }));
    const long rows = countRows(list);
    player.press("Button_Rank_Tour"); // the tab of the season
    player.waitFor("the season", &PlayerDriver::canPress);
    World::current().findObject("Button_Rank_Lv_Highest")->click();
    const double reopened = player.measureFrame();
    const bool isShown = countRows(list) == rows; // all rows are there again, without a request to the server
    std::printf("a ranking that was loaded before        %s in the next frame, which takes %.1f ms\n", isShown ? "shown" : "NOT shown", reopened * 1000);
    double longest = 0;
    for (int i = 0; i < 120; ++i) {
        list.object().componentsBelow<ScrollView>().front()->wheel(i < 60 ? -1 : 1);
        longest = std::max(longest, player.measureFrame());
    }
    std::printf("scrolling through it                    longest frame %.1f ms\n", longest * 1000);
}

// Signs up, signs in again, starts a match, quits it at once and opens the rankings. Prints how long the player has to wait at each step.
void measureAll(const LaunchOptions &launch) {
    const auto start = Clock::now();
    Game game(launch);
    PlayerDriver player(game.loop());
    player.waitFor("the login", [] { return UI_LoginScene::Share && UI_LoginScene::Share->CurrentWindow() && PlayerDriver::canPress(); });
    std::printf("start to a login that can be pressed   %.2f s\n", since(start));
    signUp(player);
    UI_MainMenu::LoadScene_LoginScene();
    player.press("Login_Button");
    std::printf("login to a menu that can be pressed    %.2f s\n", player.waitForMenu());
    UI_MainMenu::Share->goHome();
    player.press("Button_SingleGame");
    player.answer(false); // no tutorial
    player.press("Button_Korvane");
    player.press("J_Mode_Button"); // a free match
    player.answer(true);           // accepts the fee, which is 0
    std::printf("fee box to the table                   %.2f s\n", player.waitFor("the table", [] { return Playing::share() && PlayerDriver::canPress(); }));
    player.waitFor("the first hand", [] { return Playing::share()->client.gameStart; });
    Playing::share()->quitGame();
    player.press("button"); // closes the page with the result of the match
    player.waitFor("the experience points", [] { return World::current().findObject("expget__label"); });
    player.press("button");
    std::printf("match to a menu that can be pressed    %.2f s\n", player.waitForMenu());
    measureRankings(player);
}

} // namespace

int main(int count, char **words) {
    const TemporaryStorage storage;
    LaunchOptions launch;
    launch.scene = "Scene_Logo";
    launch.startsLocalServer = count < 2;
    launch.server = HostAndPort::parse(count < 2 ? "" : words[1]);
    launch.storage = storage.path();
    launch.language = "en-US";
    launch.options.output = GameOptions::Offscreen;
    try {
        measureAll(launch);
        return EXIT_SUCCESS;
    } catch (const std::runtime_error &error) {
        std::printf("%s\n", error.what());
        return EXIT_FAILURE;
    }
}
