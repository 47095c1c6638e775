// match: lets four computer seats play whole matches and prints how they went. The same seed gives the same matches. With
// --replays each hand is kept as the game keeps a replay: in the game's own folder, its list shows them.
#include "base/clock.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/project_path.h"
#include "table/engine/match_play.h"
#include "table/record/battle_data.h"

#include <charconv>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <string>

namespace {

constexpr std::string_view kUse =
    "match --variant Korvane|CANTON|TAIWAN|ZUNGJUNG|JAPAN|TW16 --seed N [--start-dealer 0..3] [--level N] [--matches N] [--mirror] [--log FILE] [--replays FOLDER]\n";

struct Order {
    MatchOrder match;
    int matches = 1;
    std::string logFile, replays;
};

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

MJ_TYPE variantOf(std::string_view name) {
    if (const std::optional<MJ_TYPE> type = variantNamed(name))
        return *type;
    throw MatchError("there is no variant \"" + std::string(name) + "\"");
}

int numberOf(std::string_view option, std::string_view text, int low, int high) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || value < low || value > high)
        throw MatchError(std::string(option) + " needs a number from " + std::to_string(low) + " to " + std::to_string(high));
    return value;
}

Order read(int count, char **words) {
    Order order;
    bool variant = false, seed = false;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = words[i];
        if (option == "--mirror") {
            order.match.mirror = true;
            continue;
        }
        if (i + 1 == count)
            throw MatchError(std::string(option) + " is unknown or lacks its value");
        const std::string_view value = words[++i];
        if (option == "--variant")
            order.match.variant = variantOf(value), variant = true;
        else if (option == "--seed")
            order.match.seed = numberOf(option, value, 0, 2'000'000'000), seed = true;
        else if (option == "--start-dealer")
            order.match.startDealer = numberOf(option, value, 0, 3);
        else if (option == "--level")
            order.match.level = numberOf(option, value, 1, 100'000);
        else if (option == "--matches")
            order.matches = numberOf(option, value, 1, 1'000'000);
        else if (option == "--log")
            order.logFile = value;
        else if (option == "--replays")
            order.replays = value;
        else
            throw MatchError("there is no option " + std::string(option));
    }
    if (!variant || !seed)
        throw MatchError("--variant and --seed are needed");
    return order;
}

} // namespace

int main(int count, char **words) {
    try {
        Order order = read(count, words);
        std::ofstream log;
        if (!order.logFile.empty()) {
            log.open(order.logFile, std::ios::binary);
            order.match.log = &log;
        }
        std::optional<ReplayFolder> replays;
        if (!order.replays.empty()) {
            replays.emplace(order.replays);
            order.match.handEnded = [&](const BattleDataInfo &hand, const std::string &) { replays->keep(hand); };
        }
        order.match.hands = &std::cout;
        for (int m = 0; m < order.matches; ++m, order.match.seed += 100)
            playMatch(order.match);
        if (log.is_open() && !log.flush())
            throw MatchError("the log could not be written");
        return EXIT_SUCCESS;
    } catch (const MatchError &error) {
        std::cout.flush();
        std::cerr << "match: " << error.what() << '\n' << (count < 2 ? kUse : "");
        return EXIT_FAILURE;
    }
}
