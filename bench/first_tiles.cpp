// Measures how long a player waits from the start of the program until the first tiles stand on the table.
#include "app/game.h"
#include "table/playing.h"
#include "tests/support/scripted_table.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <vector>

int main() {
    const auto start = std::chrono::steady_clock::now();
    const auto elapsedSeconds = [&] { return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); };
    const TemporaryStorage storage;
    LaunchOptions launch = launchOptionsFor(MJ_TYPE::Korvane, storage.path());
    launch.options.output = GameOptions::Offscreen;
    Game game(launch);
    if (!game.isReady())
        return EXIT_FAILURE;
    const double tableOpened = elapsedSeconds();
    const auto firstTileStands = [] {
        const Playing &table = *Playing::share();
        const auto isOnTable = [&](const Tile &tile) { return table.view->tiles.tile(tile.value).position().y > -0.5f; }; // before the deal, it is far below
        return std::ranges::any_of(table.client.player[0].hand, isOnTable);
    };
    double lastFrame = tableOpened;
    while (!firstTileStands()) {
        const double now = elapsedSeconds();
        game.loop().step(now - lastFrame);
        lastFrame = now;
    }
    game.loop().step(0); // the tiles may have been placed after the last frame was drawn
    std::printf("the table is open after %.2f s, the first tiles stand after %.2f s, processor time %.2f s\n", tableOpened, elapsedSeconds(),
                static_cast<double>(std::clock()) / CLOCKS_PER_SEC);
}
