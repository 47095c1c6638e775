#include "server/calls/match_play.h"

#include "table/engine/table_steps.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

class EveryVariant : public testing::TestWithParam<MJ_TYPE> {};

// A match is stopped by an exception when it stands still, loses a point, or the mirror shows something else.
TEST_P(EveryVariant, playsWholeMatchesAndTheMirrorFollows) {
    for (const int level : {1, 60})
        for (const int seed : {0, 100, 900}) {
            std::ostringstream alone, mirrored;
            MatchOrder order;
            order.variant = GetParam();
            order.seed = seed;
            order.level = level;
            order.log = &alone;
            ASSERT_NO_THROW(playMatch(order)) << seed;
            order.mirror = true;
            order.log = &mirrored;
            ASSERT_NO_THROW(playMatch(order)) << seed;
            EXPECT_TRUE(alone.str() == mirrored.str()) << "level " << level << " seed " << seed;
        }
}

// Chance of its own from the moment at which a hand is cut.
constexpr std::uint64_t kAfterCut = 4711;

// A table whose first hand is cut at a message: there a copy of its record is kept, and chance begins anew.
class CutContext : public TableContext {
public:
    CutContext(int seed, BattleData &battle, std::size_t cut) : seed_(seed), battle_(battle), cut_(cut) { seedRandom(static_cast<std::uint64_t>(seed)); }
    BattleData &battle() const override { return battle_; }
    int wallSeed(int) override { return seed_; }
    void told(std::string_view text) override {
        const networkHeader kind = Message::read(text).kind;
        if (kind != networkHeader::DISCARD && kind != networkHeader::ACTION && kind != networkHeader::SELF_ACTION)
            return;
        messages.emplace_back(text);
        if (messages.size() == cut_)
            seedRandom(kAfterCut);
    }
    std::vector<std::string> messages;

private:
    int seed_;
    BattleData &battle_;
    std::size_t cut_;
};

class Table : public BlindTable {
public:
    Table(Rule &rule, CutContext &engine, TableContext &mirror) : BlindTable(rule, engine, mirror), engine_(engine) { client.playsForHuman = false; }
    void feedEnded() override {
        engine_.seedRandom(kAfterCut);
        server.player[0].isCPU = true;
        server.player[0].aiCheckStun(); // as it was checked when this seat drew
        fed = true;
    }
    // To the end of the hand; the points, or nothing for a table that stands still.
    std::string playOn() {
        for (int i = 0; i < 20'000 && !(server.gameFinish && client.gameFinish); ++i) {
            if (!client.resumeGame)
                server.player[0].isCPU = true;
            frame();
        }
        std::string points;
        for (const Player &seat : server.player)
            points += server.gameFinish ? std::to_string(seat.point) + " " : "";
        return points;
    }
    bool fed = false;

private:
    CutContext &engine_;
};

std::shared_ptr<BattleDataInfo> freshRecord(MJ_TYPE variant) {
    auto record = std::make_shared<BattleDataInfo>();
    record->Reset();
    record->mjType = variant;
    for (int id = 0; id < 4; ++id)
        record->players.emplace_back(id, "P" + std::to_string(id), id == 0, 60);
    return record;
}

TEST_P(EveryVariant, aHandCutAnywhereGoesOnTheSame) {
    for (const int seed : {3, 4, 19})
        for (std::size_t cut = 1;; cut += 3) {
            Rule rule(GetParam()), ruleAgain(GetParam());
            BattleData battle, battleAgain;
            TableContext mirror, mirrorAgain;
            battle.Data = freshRecord(GetParam());
            CutContext whole(seed, battle, cut), resumed(seed, battleAgain, 0);

            Table uncut(rule, whole, mirror);
            uncut.initGame(GetParam(), 0, false);
            std::shared_ptr<BattleDataInfo> kept;
            while (whole.messages.size() < cut && !uncut.server.gameFinish) {
                uncut.server.player[0].isCPU = true;
                uncut.frame();
            }
            if (uncut.server.gameFinish)
                break;
            kept = std::make_shared<BattleDataInfo>(*battle.Data);
            kept->lastGame.playerActions.resize(cut);
            const std::string points = uncut.playOn();
            ASSERT_FALSE(points.empty());

            battleAgain.Data = kept;
            Table again(ruleAgain, resumed, mirrorAgain);
            again.client.sendResume();
            ASSERT_EQ(again.playOn(), points) << "seed " << seed << " cut " << cut << " of " << whole.messages.size();
            EXPECT_TRUE(again.fed);
            EXPECT_EQ(resumed.messages, std::vector(whole.messages.begin() + static_cast<std::ptrdiff_t>(cut), whole.messages.end()))
                << "seed " << seed << " cut " << cut;
        }
}

INSTANTIATE_TEST_SUITE_P(, EveryVariant, testing::ValuesIn(kVariants), [](const auto &info) { return std::string(enumName(info.param)); });

} // namespace
