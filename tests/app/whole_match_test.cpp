// Whole matches in which the table has to show the truth in every frame. TableCheck contains the checks.
#include "tests/support/scripted_table.h"
#include "tests/support/table_check.h"
#include "tests/support/table_driver.h"

#include <gtest/gtest.h>

namespace {

using Mode = LaunchOptions::Mode;
enum class InputDevice { Touch,
                         Keys };

constexpr double kFrameSeconds = 0.05;
constexpr int kWindowWidths[] = {1280, 960, 1152, 1600}; // for a height of 720: 16:9, 4:3, 16:10 and 20:9

// What a match is about. Together, the matches contain everything that the table can show. A quick match never ends, so it is only watched
// for a few rounds.
struct MatchKind {
    const char *name;
    MJ_TYPE variant;
    Mode mode;
    InputDevice device;
    int speed; // 1 to 4, the fastest
    int seed;
    int TableCheck::Events::*rareEvent; // that the match must contain. Choose another seed if it no longer does
};

constexpr int kFastest = 4, kNormal = 3, kSlowest = 1;
constexpr MatchKind kMatches[] = {
    {"Korvane", MJ_TYPE::Korvane, Mode::Free, InputDevice::Touch, kFastest, 100, &TableCheck::Events::readyHands},
    {"CANTON", MJ_TYPE::CANTON, Mode::Free, InputDevice::Touch, kNormal, 100, &TableCheck::Events::dealerWins},
    {"TAIWAN", MJ_TYPE::TAIWAN, Mode::Free, InputDevice::Touch, kFastest, 100, &TableCheck::Events::flowers},
    {"ZUNGJUNG", MJ_TYPE::ZUNGJUNG, Mode::Free, InputDevice::Keys, kSlowest, 101, &TableCheck::Events::claimOffers},
    {"JAPAN", MJ_TYPE::JAPAN, Mode::Free, InputDevice::Touch, kFastest, 100, &TableCheck::Events::lockedTiles},
    {"TW16", MJ_TYPE::TW16, Mode::Free, InputDevice::Touch, kFastest, 106, &TableCheck::Events::hiddenKans},
    {"KorvaneByKeys", MJ_TYPE::Korvane, Mode::Free, InputDevice::Keys, kFastest, 100, &TableCheck::Events::wins},
    {"KorvaneAgainstTheClock", MJ_TYPE::Korvane, Mode::Match, InputDevice::Touch, kFastest, 100, &TableCheck::Events::timeouts},
    {"TW16AgainstTheClockByKeys", MJ_TYPE::TW16, Mode::Match, InputDevice::Keys, kNormal, 100, &TableCheck::Events::timeouts},
    {"QuickCANTON", MJ_TYPE::CANTON, Mode::Quick, InputDevice::Keys, kFastest, 101, &TableCheck::Events::triplets},
};

void PrintTo(const MatchKind &match, std::ostream *out) { *out << match.name; }

class WholeMatchTest : public testing::TestWithParam<MatchKind> {};

// A simulated player touches the screen or presses keys. Against the clock, it does nothing for 15 seconds now and then, until its time has run out twice.
TEST_P(WholeMatchTest, TheTableShowsWhatTheServerKnows) {
    const MatchKind &match = GetParam();
    const TemporaryStorage storage;
    SoundCounter sounds;
    LaunchOptions launch = launchOptionsFor(match.variant, storage.path());
    launch.mode = match.mode;
    launch.seed = match.seed;
    launch.options.width = kWindowWidths[static_cast<std::size_t>(match.variant) % std::size(kWindowWidths)];
    launch.tv = match.device == InputDevice::Keys;
    Game game(launch);
    UserSetting::Share->SetSpeed(match.speed);
    UserSetting::Share->SetChiStyle(match.seed % 2); // two ways to choose the run of a chi
    UserSetting::Share->SetVoice(match.seed % 2);    // a man or a woman
    TableCheck check(*Playing::share(), &sounds);
    TableDriver driver(game);
    driver.isSkilled = true; // otherwise it would never win
    driver.asksForAdvice = true;
    constexpr int kQuickRounds = 5, kMaxFrames = 60'000;
    Playing &table = *Playing::share();
    const auto isOver = [&] { // the next match has begun, after the final places of this one
        const bool hasNextBegun = check.events.finalPlaces > 0 && table.client.gameStart;
        return hasNextBegun || (match.mode == Mode::Quick && check.events.rounds == kQuickRounds);
    };
    for (int frame = 0; frame < kMaxFrames && !isOver(); ++frame) {
        const bool isThinking = match.mode == Mode::Match && check.events.timeouts < 2 && frame % 1'000 > 700;
        if (isThinking)
            game.loop().step(kFrameSeconds);
        else if (match.device == InputDevice::Keys)
            driver.stepByKeys(kFrameSeconds);
        else
            driver.step(kFrameSeconds);
        ASSERT_EQ(check.afterFrame(), "") << "in frame " << frame;
    }
    EXPECT_TRUE(isOver()) << "the match does not continue after turn " << table.client.turnNumber << " of round " << table.client.numRound;
    if (match.mode != Mode::Quick) {
        EXPECT_EQ(table.server.numRound, 4) << "the next match does not begin with the next prevailing wind";
    }
    EXPECT_TRUE(table.battle().Data->isSinglePlay()) << "the next match is not recorded as one against computer players";
    EXPECT_GT(check.events.*match.rareEvent, 0) << "the match no longer contains what it is about";
}

INSTANTIATE_TEST_SUITE_P(, WholeMatchTest, testing::ValuesIn(kMatches), [](const auto &info) { return std::string(info.param.name); });

} // namespace
