// Measures how long saving the match record after a claim delays the table, near the end of a round.
#include "foundation/core/build_settings.h"
#include "foundation/core/project_path.h"
#include "table/record/battle_data.h"
#include "tests/support/temporary_storage.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

// Measures how long saving the match record holds up the game. The time of the thread that encodes and writes the record does not count.
int main() {
    const BuildSettings settings = BuildSettings::fromFile(ASSETS "settings.txt");
    BuildSettings::setCurrent(&settings);
    const TemporaryStorage storage;
    ProjectPath::setFolders(storage.path(), storage.path());
    BattleData data;
    data.Data = std::make_shared<BattleDataInfo>();
    for (int id = 0; id < 4; ++id)
        data.Data->players.emplace_back(id, "Player " + std::to_string(id), id == 0, 20);
    for (int tile = 0; tile < 144; ++tile)
        data.Data->lastGame.ordering.push_back(static_cast<std::uint8_t>(tile));
    for (int turn = 1; turn <= 90; ++turn) { // a discard, and the answers of all four seats to it
        data.Data->lastGame.playerActions.emplace_back("2::7#" + std::to_string(turn));
        data.Data->lastGame.playerActions.emplace_back("3::10#10#10#10#" + std::to_string(turn));
    }
    std::vector<double> times;
    for (int i = 0; i < 500; ++i) {
        const auto start = std::chrono::steady_clock::now();
        data.saveInBackground();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        data.waitForSaving();
    }
    std::ranges::sort(times);
    std::printf("saving the match record: median %.2f ms, longest %.2f ms\n", times[250], times.back());
}
