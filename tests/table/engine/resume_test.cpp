#include "table/engine/table_steps.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Chance of its own from the moment at which a hand is cut.
constexpr std::uint64_t kAfterCut = 4711;

// What the engine says, and where the hand is cut: there chance begins anew.
class CutContext : public TableContext {
public:
    explicit CutContext(std::size_t cut) : cut_(cut) { seedRandom(cut); }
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
    std::size_t cut_;
};

// A person who wants nothing: passes on every offer, wins included, and throws what was drawn last.
class Person : public BlindTable {
public:
    Person(Rule &rule, CutContext &engine, TableContext &mirror) : BlindTable(rule, engine, mirror), engine_(engine) {}

    void feedEnded() override { engine_.seedRandom(kAfterCut); }
    void step() {
        frame();
        if (client.resumeGame || !client.gameStart || client.gameFinish || client.tileDiscard != -1)
            return;
        Player &me = client.cp();
        if (client.flowerWinChance && client.actionAvailable) {
            ++(client.isTurnPlayer() ? ownDeclined : othersDeclined);
            client.declineFlowerWin();
        } else if (!client.isTurnPlayer() && client.actionAvailable) {
            client.sendAction(ACTION::CANCEL, client.isKaning ? kDeclinesRobbing : 0);
        } else if (client.isTurnPlayer() && client.readyToDiscard && !server.waiting_someone && me.size() % 3 == 2) {
            client.discardTile(me.size() - 1);
        }
    }
    bool playOn() {
        for (int i = 0; i < 20'000 && !(server.gameFinish && client.gameFinish); ++i)
            step();
        return server.gameFinish && client.gameFinish;
    }
    int ownDeclined = 0, othersDeclined = 0;

private:
    CutContext &engine_;
};

// A hand in which the person is dealt all flowers but the last, which comes up at a place of the wall.
std::shared_ptr<BattleDataInfo> flowerHand(MJ_TYPE variant, int seed, int lastFlower) {
    Rule rule(variant);
    Deck deck(rule);
    deck.setDeckType(variant);
    deck.shuffle(seed);
    const int flowers = isTaiwanese(variant) ? 7 : 6;
    for (int i = 0; i < flowers; ++i)
        deck.swap(i, 136 + i);
    deck.swap(lastFlower, 136 + flowers);
    auto record = std::make_shared<BattleDataInfo>();
    record->Reset();
    record->mjType = variant;
    for (int id = 0; id < 4; ++id)
        record->players.emplace_back(id, "P" + std::to_string(id), id == 0, 60);
    record->lastGame.ordering = deck.exportByte();
    return record;
}

// A record does not say that a flower win was declined; the hand must go on the same wherever it was cut.
TEST(Resuming, GoesOnAfterADeclinedFlowerWin) {
    int own = 0, others = 0;
    for (const auto &[variant, lastFlower] : {std::pair{MJ_TYPE::CANTON, 56}, {MJ_TYPE::CANTON, 60}, {MJ_TYPE::TW16, 65}, {MJ_TYPE::TW16, 66}})
        for (std::size_t seed = 1; seed <= 2; ++seed)
            for (std::size_t cut = seed;; cut += 11) {
                Rule rule(variant), ruleAgain(variant);
                TableContext mirror, mirrorAgain;
                CutContext whole(cut), resumed(0);
                whole.battle().Data = flowerHand(variant, static_cast<int>(seed), lastFlower);
                Person uncut(rule, whole, mirror);
                uncut.client.sendResume();
                while (whole.messages.size() < cut && !uncut.server.gameFinish)
                    uncut.step();
                if (uncut.server.gameFinish)
                    break;
                auto kept = std::make_shared<BattleDataInfo>(*whole.battle().Data);
                kept->lastGame.playerActions.resize(cut);
                ASSERT_TRUE(uncut.playOn());
                own += uncut.ownDeclined;
                others += uncut.othersDeclined;

                resumed.battle().Data = kept;
                Person again(ruleAgain, resumed, mirrorAgain);
                again.client.sendResume();
                ASSERT_TRUE(again.playOn()) << enumName(variant) << " seed " << seed << " cut " << cut << " of " << whole.messages.size();
                EXPECT_FALSE(again.refused);
                EXPECT_EQ(resumed.messages, std::vector(whole.messages.begin() + static_cast<std::ptrdiff_t>(cut), whole.messages.end()))
                    << enumName(variant) << " seed " << seed << " cut " << cut;
            }
    EXPECT_GT(own, 0);
    EXPECT_GT(others, 0);
}

} // namespace
