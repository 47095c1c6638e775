// Simulates whole matches between four computer players and prints their results. `match --help` lists the options.
#include "base/clock.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/project_path.h"
#include "table/engine/simulated_match.h"
#include "table/record/battle_data.h"

#include <CLI/CLI.hpp>

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <string>

namespace {

// Saves replays like the game. A replay's file is named after the current second, so the clock advances by one second for each.
class ReplayFolder {
public:
    explicit ReplayFolder(const std::string &folder) {
        BuildSettings::setCurrent(&settings_);
        Clock::setCurrent(&clock_);
        ProjectPath::setFolders(folder + "/", folder + "/");
    }
    void save(const BattleDataInfo &round) {
        clock_.advance(1000);
        battle_.Data = std::make_shared<BattleDataInfo>(round);
        if (!battle_.Replay_Save())
            throw MatchError("the replay could not be written");
    }

private:
    const BuildSettings settings_ = BuildSettings::fromFile(ASSETS "settings.txt");
    ManualClock clock_{Clock::current().utcMilliseconds()};
    BattleData battle_;
};

void playMatches(SimulationOptions options, int matches, const std::string &logFile, const std::string &replayFolder) {
    std::ofstream log;
    if (!logFile.empty()) {
        log.open(logFile, std::ios::binary);
        options.messageLog = &log;
    }
    std::optional<ReplayFolder> replays;
    if (!replayFolder.empty()) {
        replays.emplace(replayFolder);
        options.onRoundEnd = [&](const BattleDataInfo &round, const std::string &) { replays->save(round); };
    }
    options.resultLog = &std::cout;
    constexpr int kSeedsPerMatch = 100; // enough for its rounds: the wall of each one uses the next seed
    for (int match = 0; match < matches; ++match, options.seed += kSeedsPerMatch)
        simulateMatch(options);
    if (log.is_open() && !log.flush())
        throw MatchError("the log could not be written");
}

} // namespace

int main(int count, char **words) {
    SimulationOptions options;
    int matches = 1;
    std::string logFile, replayFolder;
    const auto setVariant = [&options](const std::string &name) {
        const std::optional<MJ_TYPE> variant = findVariant(name);
        if (!variant)
            throw CLI::ValidationError("--variant", "there is no variant \"" + name + "\"");
        options.variant = *variant;
    };
    CLI::App app("Simulates whole matches between four computer players and prints their results. The same seed gives the same matches.", "match");
    app.add_option_function<std::string>("--variant", setVariant, "Korvane, CANTON, TAIWAN, ZUNGJUNG, JAPAN or TW16")->required();
    app.add_option("--seed", options.seed, "seed of the first match")->required()->check(CLI::Range(0, 2'000'000'000));
    app.add_option("--start-dealer", options.startDealer, "the seat that deals first")->check(CLI::Range(0, 3));
    app.add_option("--level", options.level, "strength of the computer players")->check(CLI::Range(1, 100'000));
    app.add_option("--matches", matches, "number of matches")->check(CLI::Range(1, 1'000'000));
    app.add_flag("--mirror", options.withClient, "also run a table client, which only receives the messages, and compare it with the table server");
    app.add_option("--log", logFile, "write the messages of the table server to this file");
    app.add_option("--replays", replayFolder, "save a replay of each round in this folder; use the game's folder to see them in the game");
    CLI11_PARSE(app, count, words);
    try {
        playMatches(options, matches, logFile, replayFolder);
        return EXIT_SUCCESS;
    } catch (const MatchError &error) {
        std::cout.flush();
        std::cerr << "match: " << error.what() << '\n';
        return EXIT_FAILURE;
    }
}
