// What the table client does with the messages of a table server. The tests write these messages themselves.
#include "table/engine/table_steps.h"
#include "tests/support/parse_tiles.h"

#include <gtest/gtest.h>

#include <utility>

namespace {

// Replaces the connection to a table server on another machine: the table client receives the message of the test, and its own ones are lost.
class PreparedLink : public TableLink {
public:
    void send(std::string_view) override {}
    std::string getNetworkMessage() override { return std::exchange(message, {}); }
    std::string message;
};

class ClientTest : public testing::Test, protected TableContext {
protected:
    int wallSeed(int) override { return 1; }
    TableMode tableMode() const override { return mode; }

    // Deals a round in which the human has this position, 0 being the dealer. From then on, the table server does nothing.
    void startRound(MJ_TYPE variant, int humanPosition) {
        client.disconnect();
        table.initGame(variant, /*fan=*/0, /*isContinue=*/false);
        for (int frame = 0; frame < 20 && !client.readyToDiscard; ++frame)
            table.step();
        client.nc = link;
        for (int seat = 0; seat < 4; ++seat)
            client.player[seat].position = (humanPosition + seat) % 4;
        client.current_player = humanPosition;
    }

    TableMode mode = TableMode::Normal;
    Rule rule;
    HeadlessTable table{rule, *this, *this};
    Client &client = table.client;
    std::shared_ptr<PreparedLink> link = std::make_shared<PreparedLink>();
};

// The round waits while the table shows what a seat has declared or claimed. The human need not see the own ready hand ("reach"). In a replay, a
// finger first reveals the tile that wins.
TEST_F(ClientTest, ShowsActionsBeforeTheRoundContinues) {
    constexpr double kShownSeconds = 1, kFingerSeconds = 2.2;
    const struct {
        ACTION action;
        int humanPosition; // the dealer, at position 0, declares a ready hand or a win, or discards the tile that the next seat claims
        TableMode mode;
        double seconds;
    } kActions[] = {
        {ACTION::CHI, 2, TableMode::Normal, kShownSeconds},
        {ACTION::PON, 2, TableMode::Normal, kShownSeconds},
        {ACTION::KAN, 2, TableMode::Normal, 2 * kShownSeconds},
        {ACTION::REACH, 2, TableMode::Normal, 2 * kShownSeconds},
        {ACTION::REACH, 0, TableMode::Normal, 0},
        {ACTION::AGARI, 2, TableMode::Normal, 0},
        {ACTION::AGARI, 2, TableMode::Replay, kFingerSeconds},
    };
    client.delayActionPerformTime = kShownSeconds;
    for (const auto &[action, humanPosition, tableMode, seconds] : kActions) {
        SCOPED_TRACE("action " + std::to_string(static_cast<int>(action)) + " " + std::to_string(seconds));
        mode = TableMode::Normal;
        startRound(MJ_TYPE::TAIWAN, humanPosition);
        mode = tableMode;
        std::array<int, 34> usedCopies{};
        Player &dealer = client.seatAt(0), &nextSeat = client.seatAt(1);
        const bool isClaim = action < ACTION::REACH;
        dealer.hand = parseTiles(isClaim ? "5p19m19s1234567z333m12s" : "123456789m123p111z22s", usedCopies);
        nextSeat.hand = parseTiles("34555p19m19s1234567z", usedCopies);
        if (isClaim) {
            client.discardTileExecute(0);
            client.waiting_someone = true;
            client.readyToDiscard = false;
            constexpr int kHighestOfRun = 1; // the chi takes 3p and 4p from the hand
            const std::string pass = ClaimAnswer{ACTION::CANCEL}.text(), claim = ClaimAnswer{action, action == ACTION::CHI ? kHighestOfRun : 0}.text();
            link->message = messageText(networkHeader::ACTION, pass + "#" + claim + "#" + pass + "#" + pass + "#1"); // by position; the last number is the turn
        } else {
            const int discard = dealer.size() - 1;
            link->message = messageText(networkHeader::SELF_ACTION, action, action == ACTION::REACH ? discard : 0, 1);
        }
        const auto hasContinued = [&] { return isClaim ? client.readyToDiscard : client.gameFinish || !dealer.table.empty(); };
        constexpr double kFrameSeconds = 0.1;
        double elapsedSeconds = -kFrameSeconds; // the message arrives in the first frame
        for (; elapsedSeconds < 5 && !hasContinued(); elapsedSeconds += kFrameSeconds)
            table.step(kFrameSeconds);
        EXPECT_NEAR(elapsedSeconds, seconds, 1.5 * kFrameSeconds);
    }
}

// The player sees what a win would be worth after each discard that makes the hand ready. These wins come later, so the flower or kan of this turn,
// whose replacement the seat has just drawn, must not count for them.
TEST_F(ClientTest, ValuesLaterWinsWithoutTheReplacedTile) {
    for (const MJ_TYPE variant : {MJ_TYPE::CANTON, MJ_TYPE::TAIWAN, MJ_TYPE::TW16}) {
        const auto valuesAfter = [&](int kans, int flowers) {
            startRound(variant, 0);
            Player &human = client.cp();
            human.hand = parseTiles(variant == MJ_TYPE::CANTON ? "123456789m12p11z5s" : "123456789m12p111z225s");
            human.flower.clear();
            human.kanNumber = kans;
            human.flowerNumber = flowers;
            table.checkSelfCommand();
            std::vector<int> values;
            for (const std::vector<Tile> &waits : human.ready_hand)
                for (const Tile &wait : waits)
                    values.push_back(wait.fan);
            return values;
        };
        const std::vector<int> values = valuesAfter(0, 0);
        EXPECT_FALSE(values.empty()) << enumName(variant);
        EXPECT_EQ(valuesAfter(1, 0), values) << enumName(variant) << ", kan";
        EXPECT_EQ(valuesAfter(0, 1), values) << enumName(variant) << ", flower";
    }
}

} // namespace
