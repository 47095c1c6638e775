// match: lets four computer seats play whole matches and prints how they went. The same seed gives the same matches. With
// --replays each hand is kept as the game keeps a replay: in the game's own folder, its list shows them.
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

// A replay is named after its second, so each hand gets one of its own.
class ReplayFolder {
public:
    explicit ReplayFolder(const std::string &folder) {
        BuildSettings::setCurrent(&settings_);
        Clock::setCurrent(&clock_);
        ProjectPath::setFolders(folder + "/", folder + "/");
    }
    void keep(const BattleDataInfo &hand) {
        clock_.advance(1000);
        battle_.Data = std::make_shared<BattleDataInfo>(hand);
        if (!battle_.Replay_Save())
            throw MatchError("the replay could not be written");
    }

private:
    const BuildSettings settings_ = BuildSettings::fromFile(ASSETS "settings.txt");
    ManualClock clock_{Clock::current().utcMilliseconds()};
    BattleData battle_;
};

void play(SimulationOptions match, int matches, const std::string &logFile, const std::string &replayFolder) {
    std::ofstream log;
    if (!logFile.empty()) {
        log.open(logFile, std::ios::binary);
        match.messageLog = &log;
    }
    std::optional<ReplayFolder> replays;
    if (!replayFolder.empty()) {
        replays.emplace(replayFolder);
        match.onRoundEnd = [&](const BattleDataInfo &hand, const std::string &) { replays->keep(hand); };
    }
    match.resultLog = &std::cout;
    for (int m = 0; m < matches; ++m, match.seed += 100)
        simulateMatch(match);
    if (log.is_open() && !log.flush())
        throw MatchError("the log could not be written");
}

} // namespace

int main(int count, char **words) {
    SimulationOptions match;
    int matches = 1;
    std::string log, replays;
    const auto takeVariant = [&match](const std::string &name) {
        const std::optional<MJ_TYPE> variant = findVariant(name);
        if (!variant)
            throw CLI::ValidationError("--variant", "there is no \"" + name + "\"");
        match.variant = *variant;
    };
    CLI::App app("Four computer players play whole matches. The same seed gives the same ones.", "match");
    app.add_option_function<std::string>("--variant", takeVariant, "Korvane, CANTON, TAIWAN, ZUNGJUNG, JAPAN or TW16")->required();
    app.add_option("--seed", match.seed, "of the first match")->required()->check(CLI::Range(0, 2'000'000'000));
    app.add_option("--start-dealer", match.startDealer, "the seat that deals first")->check(CLI::Range(0, 3));
    app.add_option("--level", match.level, "how strong the players are")->check(CLI::Range(1, 100'000));
    app.add_option("--matches", matches, "how many")->check(CLI::Range(1, 1'000'000));
    app.add_flag("--mirror", match.withClient, "a second table follows by the protocol alone, and has to agree");
    app.add_option("--log", log, "a file for the protocol");
    app.add_option("--replays", replays, "a folder for a replay of each hand");
    CLI11_PARSE(app, count, words);
    try {
        play(match, matches, log, replays);
        return EXIT_SUCCESS;
    } catch (const MatchError &error) {
        std::cout.flush();
        std::cerr << "match: " << error.what() << '\n';
        return EXIT_FAILURE;
    }
}
