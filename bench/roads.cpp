// How long a player waits between the login, the menu, the table and the rankings: real seconds, with a server on this
// machine and every frame drawn. A road ends when the next thing can be pressed.
//
//     bench_roads [HOST:PORT]      a server that is there, with other players in it; otherwise the game brings its own,
//                                  whose rankings are empty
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

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include <thread>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;

double since(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

class Traveller {
public:
    explicit Traveller(GameLoop &game) : game_(game) {}

    template <class Condition>
    double until(const char *what, Condition condition) {
        constexpr double kPatience = 30, kFrame = 1.0 / 60;
        const auto start = Clock::now();
        while (!condition()) {
            if (since(start) > kPatience)
                throw std::runtime_error(std::string("waited in vain for ") + what);
            const auto before = Clock::now();
            game_.step(std::max(last_, kFrame));
            if (const double rest = kFrame - since(before); rest > 0)
                std::this_thread::sleep_for(std::chrono::duration<double>(rest));
            last_ = since(before);
        }
        return since(start);
    }
    static bool isFree() {
        return !UI_LoadingBox::Share->IsOpen() && !LoadingRoot::Share->ISLoading();
    }
    void press(const char *name) {
        SceneObject *object = nullptr;
        until(name, [&] { return isFree() && (object = game_.world.findObject(name)); });
        object->click();
    }
    void answer(bool yes) {
        until("a question", [] { return UI_MessageBox::Share->IsOpen(); });
        (yes ? UI_MessageBox::Share->Yes_btn : UI_MessageBox::Share->No_btn)->click();
    }
    double untilHome() {
        return until("the menu", [] { return UI_MainMenu::Share && UI_MainMenu::Share->CurrentWindow() && isFree(); });
    }

    double frame() { // what it costs
        const auto before = Clock::now();
        game_.step(1.0 / 60);
        return since(before);
    }

private:
    GameLoop &game_;
    double last_ = 0;
};

void signUp(Traveller &player) {
    player.press("Login_Button");
    player.press("LanguageSetting_EN_Button");
    player.press("Guess_Login_Button");
    player.until("the name", [] { return World::current().findObject("PlayerNameLabelField"); });
    World::current().findObject("PlayerNameLabelField")->component<TextInput>()->setValue("R" + std::to_string(::getpid()));
    player.press("Button_Create");
    player.untilHome();
}

long rowsIn(const RankingList &list) {
    return std::ranges::count_if(list.object().componentsBelow<RankingRow>(), [](const RankingRow *row) { return row->object().active() && row->VirtualItem; });
}

void lookAtRankings(Traveller &player) {
    player.press("MenuButton_Ranking");
    player.until("the rankings", [] { return World::current().findObject("Button_Rank_Lv_Highest") && Traveller::isFree(); });
    RankingList &list = *dynamic_cast<RankingTabs &>(*UI_MainMenu::Share->CurrentWindow()).List;
    player.press("Button_Rank_Lv_Highest");
    std::printf("a ranking that is asked for             %.2f s, the loading box included\n", player.until("the ranking", [&] {
        return Traveller::isFree() && !ConnectionManager::Share->isBusy() && !UI_MessageBox::Share->IsOpen();
    }));
    const long rows = rowsIn(list);
    player.press("Button_Rank_Tour");
    player.until("the season", &Traveller::isFree);
    World::current().findObject("Button_Rank_Lv_Highest")->click();
    const double again = player.frame();
    std::printf("a ranking that is known                 %s the next frame, which takes %.1f ms\n", rowsIn(list) == rows ? "in" : "NOT in", again * 1000);
    double longest = 0;
    for (int i = 0; i < 120; ++i) {
        list.object().componentsBelow<ScrollView>().front()->wheel(i < 60 ? -1 : 1);
        longest = std::max(longest, player.frame());
    }
    std::printf("scrolling through it                    longest frame %.1f ms\n", longest * 1000);
}

void travel(const LaunchOptions &launch) {
    const auto start = Clock::now();
    Game game(launch);
    Traveller player(game.loop());
    player.until("the login", [] { return UI_LoginScene::Share && UI_LoginScene::Share->CurrentWindow() && Traveller::isFree(); });
    std::printf("start to a login that can be pressed   %.2f s\n", since(start));
    signUp(player);
    UI_MainMenu::LoadScene_LoginScene();
    player.press("Login_Button");
    std::printf("login to a menu that can be pressed    %.2f s\n", player.untilHome());
    UI_MainMenu::Share->goHome();
    player.press("Button_SingleGame");
    player.answer(false);
    player.press("Button_Korvane");
    player.press("J_Mode_Button");
    player.answer(true);
    std::printf("cost box to the table                  %.2f s\n", player.until("the table", [] { return Playing::share() && Traveller::isFree(); }));
    player.until("the first hand", [] { return Playing::share()->client.gameStart; });
    Playing::share()->quitGame();
    player.press("button"); // the placings
    player.until("the experience", [] { return World::current().findObject("expget__label"); });
    player.press("button");
    std::printf("match to a menu that can be pressed    %.2f s\n", player.untilHome());
    lookAtRankings(player);
}

} // namespace

int main(int count, char **words) {
    const auto folder = std::filesystem::temp_directory_path() / ("roads-" + std::to_string(::getpid()) + "/");
    LaunchOptions launch;
    launch.scene = "Scene_Logo";
    launch.startsLocalServer = count < 2;
    launch.server = HostAndPort::parse(count < 2 ? "" : words[1]);
    launch.storage = folder.string();
    launch.language = "en-US";
    launch.options.output = GameOptions::Offscreen;
    int outcome = 0;
    try {
        travel(launch);
    } catch (const std::runtime_error &error) {
        std::printf("%s\n", error.what());
        outcome = 1;
    }
    std::filesystem::remove_all(folder);
    return outcome;
}
