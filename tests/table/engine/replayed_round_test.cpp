#include "foundation/core/build_settings.h"
#include "table/engine/replayed_round.h"
#include "table/engine/simulated_match.h"

#include <gtest/gtest.h>

namespace {

class ReplayedRoundTest : public testing::Test {
protected:
    ReplayedRoundTest() { BuildSettings::setCurrent(&settings_); }
    ~ReplayedRoundTest() override { BuildSettings::setCurrent(nullptr); }
    const BuildSettings settings_ = BuildSettings::fromFile(ASSETS "settings.txt");
};

std::string resultOfReplay(const std::string &stored) {
    const ReplayedRound round(BattleData::decode(stored).record);
    return round.isComplete() ? roundResultText(round.server()) : "rejected or incomplete";
}

// Computer players play whole matches. Each round is stored as a record and played back from it.
TEST_F(ReplayedRoundTest, EndsLikeTheOriginalRound) {
    int replays = 0;
    for (const MJ_TYPE variant : kVariants)
        for (const int seed : {0, 300}) {
            SimulationOptions options;
            options.variant = variant;
            options.seed = seed;
            options.level = 60;
            options.onRoundEnd = [&](const BattleDataInfo &record, const std::string &result) {
                EXPECT_EQ(resultOfReplay(BattleData::encode(record)), result) << enumName(variant) << " " << seed << ": round " << record.lastGame.numRound;
                ++replays;
            };
            simulateMatch(options);
        }
    EXPECT_GE(replays, 50); // otherwise the matches were not played
}

} // namespace
