// Measures how long a player waits from the start of the program until the first tiles stand on the table.
#include "app/game.h"
#include "table/playing.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <vector>

int main() {
    const auto start = std::chrono::steady_clock::now();
    const auto elapsedSeconds = [&] { return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); };
    LaunchOptions launch;
    launch.isVariantGiven = true;
    launch.seed = 100;
    launch.storage = (std::filesystem::temp_directory_path() / "first-tiles/").string();
    launch.options.output = GameOptions::Offscreen;
    Game game(launch);
    if (!game.isReady())
        return EXIT_FAILURE;
    const double tableOpened = elapsedSeconds();
    const auto firstTileStands = [] {
        const Playing &table = *Playing::share();
        return std::ranges::any_of(table.client.player[0].hand, [&](const Tile &tile) { return table.view->tiles.tile(tile.value).position().y > -0.5f; });
    };
    double lastFrame = tableOpened;
    while (!firstTileStands()) {
        const double now = elapsedSeconds();
        game.loop().step(now - lastFrame);
        lastFrame = now;
    }
    game.loop().step(0);
    std::printf("the table is open after %.2f s, the first tiles stand after %.2f s, processor time %.2f s\n", tableOpened, elapsedSeconds(),
                static_cast<double>(std::clock()) / CLOCKS_PER_SEC);
    BattleData::Share->waitForSaving();
    std::filesystem::remove_all(launch.storage);
}
