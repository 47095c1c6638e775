// Rounds in which something rare happens, because their walls are prepared. TableCheck contains the checks.
#include "tests/support/greedy_players.h"
#include "tests/support/scripted_table.h"
#include "tests/support/table_check.h"

#include <gtest/gtest.h>

namespace {

constexpr double kFrameSeconds = 0.1;

using enum MJ_TYPE;
using Variants = std::vector<MJ_TYPE>;
const Variants kAll{Korvane, CANTON, TAIWAN, ZUNGJUNG, JAPAN, TW16};
const Variants kWithWins{Korvane, CANTON, TAIWAN, ZUNGJUNG, TW16}; // in JAPAN, nobody can win

// Tiles are written as in "123m55z": ranks, followed by their suit. m, s and p are the three suits, z the honours (1 to 4 are winds, 5 to 7
// dragons) and f the flowers. The players in greedy_players.h discard what they draw, unless they can declare or claim something.
struct PreparedRound {
    const char *name;
    Variants variants;
    std::array<const char *, 4> hands; // by seat wind, the dealer first. Where a hand has 16 tiles instead of 13, it also gets a 1, 2 and 3 of s
    const char *front;                 // the next tiles in the wall. The dealer draws the first one, and the others follow in turn
    const char *back = "";             // the replacements for flowers and kans
    int tilesInWall = 0;               // after the deal; 0 if the wall is complete
    int round = 0, dealerRepeats = 0;  // the number of the round in the match, and how often its dealer has stayed
    std::vector<int> humanWinds;       // the round is played once for each: 0 if the human is the dealer, 1 for the next seat …
    bool humanPassesUpWins = false;
};

constexpr const char *kJunk[] = { // hands without pairs, which claim nothing
    "468m147p468s1234z", "468m258p579s1567z", "57m369p4579s2345z"};
constexpr const char *kFourTriplets = "111222333999m5p"; // wins with another 5p

const PreparedRound kRounds[] = {
    // The dealer holds a kan. Its replacement is the 5z that the next seat claims, and so on. The third seat first claims 6z for a triplet, and then draws the fourth one.
    {.name = "kans", .variants = kAll, .hands = {"1111z147m258p579s", "555z258m1369p468s", "66z3689m1247p579s", "7777z147m258p469s"}, .front = "9m2226z", .back = "5634z", .tilesInWall = 8, .humanWinds = {0, 1, 2}},
    // The dealer claims the 5p for a triplet, and draws the fourth one. Meanwhile, the third seat has claimed a 5z and waits for 5p.
    {.name = "a robbed kan", .variants = kWithWins, .hands = {"55p5z147m468s1289p", "235689m4579s169p", "2223334688p55z1z", "13467m4689s17p34z"}, .front = "7z5p2z5p", .humanWinds = {0, 2}},
    // The third seat only lacks a 1z for thirteen orphans.
    {.name = "a robbed concealed kan", .variants = {Korvane, CANTON}, .hands = {"1111z258m258p468s", kJunk[2], "19m19s199p234567z", "3467m4689s1478p6z"}, .front = "7m", .humanWinds = {0, 2}},
    {.name = "a concealed kan that cannot be robbed", .variants = kWithWins, .hands = {"5555p147m468s128p", "235689m4579s169p", "2223334688p777z", "13467m4689s17p34z"}, .front = "9m", .back = "6z", .tilesInWall = 4, .humanWinds = {2}},
    {.name = "seven flowers in the first hand", .variants = {CANTON, TAIWAN, TW16}, .hands = {kJunk[0], "1234567f147m258p", kJunk[1], kJunk[2]}, .front = "9m8f", .tilesInWall = 20, .humanWinds = {0, 1}},
    // In TW16, the second seat also takes the eighth flower, which the third seat has.
    {.name = "the seventh flower", .variants = {CANTON, TW16}, .hands = {kJunk[0], "123456f1479m258p", "8f468m258p579s156z", kJunk[2]}, .front = "9m7f", .humanWinds = {0, 1}},
    {.name = "the last flower of another seat", .variants = {TW16}, .hands = {kJunk[0], "1234567f147m258p", kJunk[1], kJunk[2]}, .front = "9m9m8f", .humanWinds = {1, 2}},
    {.name = "two winners", .variants = {CANTON, TAIWAN}, .hands = {"18m1479p4679s567z", kFourTriplets, "444555666777m5p", kJunk[0]}, .front = "2p33p4z5p", .humanWinds = {0, 1}},
    {.name = "three winners", .variants = kWithWins, .hands = {"18m1479p4679s567z", kFourTriplets, "444555666777m5p", "111222333444z5p"}, .front = "2p33p4p5p", .humanWinds = {0, 1, 3}},
    // The second seat claims triplets of all three dragons. Whoever has discarded the last one is liable.
    {.name = "the third dragon", .variants = {CANTON}, .hands = {kJunk[0], "1123m369p556677z", "468m258p45679s12z", "57m369p45678s234z"}, .front = "567z233z4m", .humanWinds = {1, 2}},
    // The second seat wins with the replacement tile. In some variants, the dealer is liable, because it has discarded the tile for the kan.
    {.name = "a win after a claimed kan", .variants = kWithWins, .hands = {kJunk[0], "111222333m9m555z", "468m258p45679s12z", "57m369p45678s234z"}, .front = "5z", .back = "9m", .tilesInWall = 8, .humanWinds = {0, 1}},
    {.name = "ready hands", .variants = kAll, .hands = {"123456789m45p11z", "123456789m45p22z", "123456789m45p33z", "123456789m45p44z"}, .front = "555566667777z", .tilesInWall = 11, .humanWinds = {0, 1}},
    {.name = "a win with the last tile", .variants = kWithWins, .hands = {kFourTriplets, kJunk[0], kJunk[1], kJunk[2]}, .front = "6767z5p", .tilesInWall = 4, .round = 3, .humanWinds = {0, 1}},
    {.name = "a win with the last discard", .variants = kWithWins, .hands = {kFourTriplets, kJunk[0], kJunk[1], kJunk[2]}, .front = "676z5p", .tilesInWall = 3, .round = 15, .dealerRepeats = 10, .humanWinds = {0, 3}},
    // The dealer claims the next seat's first four discards, so it gets more turns than the others.
    {.name = "a long round", .variants = {Korvane}, .hands = {"11223344z14m258p", "1468m147p468s567z", "1468m258p579s567z", "157m369p4578s567z"}, .front = "9p1234z", .humanWinds = {0, 1}},
    // The dealer could win with the 5p of the next seat, and can claim the 2m of the third seat.
    {.name = "a passed up win", .variants = kWithWins, .hands = {kFourTriplets, kJunk[0], kJunk[1], kJunk[2]}, .front = "4z5p2m", .tilesInWall = 4, .humanWinds = {0}, .humanPassesUpWins = true},
};

// Returns the wall for a round. The flowers that it does not mention are in the middle, where they are drawn late.
std::vector<std::uint8_t> wallFor(const PreparedRound &round, MJ_TYPE variant) {
    Rule rule(variant);
    Deck deck(rule);
    deck.setDeckType(variant);
    deck.shuffle(1);
    std::array<int, 34> usedCopies{};
    std::vector<int> front, back;
    const auto addTiles = [&usedCopies](std::vector<int> &part, const char *tiles) {
        for (const Tile &tile : parseTiles(tiles, usedCopies))
            part.push_back(tile.value);
    };
    for (const char *hand : round.hands) {
        addTiles(front, hand);
        if (deck.MAX_hand == 17)
            addTiles(front, "123s");
    }
    EXPECT_EQ(front.size(), 4 * (deck.MAX_hand - 1)) << "the hands of \"" << round.name << "\" have the wrong size";
    addTiles(front, round.front);
    addTiles(back, round.back);
    std::vector<int> flowers, others;
    for (const int tile : deck.tiles)
        if (std::ranges::count(front, tile) + std::ranges::count(back, tile) == 0)
            (tile >= 136 ? flowers : others).push_back(tile);
    std::vector<std::uint8_t> wall(front.begin(), front.end());
    const auto middle = others.begin() + static_cast<std::ptrdiff_t>(others.size() / 2);
    wall.insert(wall.end(), others.begin(), middle);
    wall.insert(wall.end(), flowers.begin(), flowers.end());
    wall.insert(wall.end(), middle, others.end());
    wall.insert(wall.end(), back.rbegin(), back.rend());
    return wall;
}

// Which variants know an event. The human and an opponent each have to do those that begin with "{}".
const struct {
    const char *name;
    Variants variants;
} kEvents[] = {
    {"{} makes a concealed kan", kAll},
    {"{} adds a tile to a triplet", kAll},
    {"{} claims a discard for a kan", kAll},
    {"{} robs a kan", kWithWins},
    {"{} robs a concealed kan", {Korvane, CANTON}},
    {"{} wins by flowers", {CANTON, TW16}},
    {"{} wins with the flower of another seat", {TW16}},
    {"{} wins with the last tile of the wall", kWithWins},
    {"{} wins with the last discard", kWithWins},
    {"{} declares a ready hand", {TAIWAN, TW16}},
    {"{} pays for the self-drawn win of another seat", {CANTON, TAIWAN}},
    {"{} makes more than 23 discards", {Korvane}},
    {"the human cannot win after passing up a win", {TAIWAN, TW16}},
    {"two seats win", {CANTON, TAIWAN}},
    {"three seats win", {CANTON, TAIWAN}},
    {"all seats have declared ready hands", {TAIWAN, TW16}},
    {"nobody wins, although a hand is ready", kAll},
    {"nobody wins, and no hand is ready", kAll},
    {"the dealer stays", {CANTON, TAIWAN, TW16}},
    {"the dealer wins, but has stayed too often", {CANTON, TAIWAN, TW16}},
    {"the last wind ends", kWithWins},
};

std::string eventName(std::string name, const char *who) { return name.starts_with("{}") ? name.replace(0, 2, who) : name; }

// Notes the events at the table.
class EventRecorder {
public:
    explicit EventRecorder(const Server &server) : server_(server) {}

    void update() {
        if (server_.gameFinish && !std::exchange(wasFinished_, true))
            noteResult();
        if (!server_.gameStart)
            return;
        wasFinished_ = false;
        dealerRepeats_ = server_.numDealer;
        int readySeats = 0;
        for (const Player &seat : server_.player) {
            readySeats += seat.reached;
            if (seat.reached)
                note(seat, "{} declares a ready hand");
            if (seat.table.size() > 23)
                note(seat, "{} makes more than 23 discards");
            if (seat.kanOther)
                note(seat, "{} claims a discard for a kan");
        }
        const Player &turnPlayer = server_.player[server_.pos2ply(server_.turn_player)];
        for (const Set &meld : turnPlayer.shown)
            if (server_.isKaning && meld.start.type() == server_.current_discard.type())
                note(turnPlayer, meld.show ? "{} adds a tile to a triplet" : "{} makes a concealed kan");
        if (server_.player[0].watering && server_.waiting_someone)
            events.insert("the human cannot win after passing up a win");
        if (readySeats == 4)
            events.insert("all seats have declared ready hands");
    }
    std::set<std::string> events;

private:
    void note(const Player &seat, const char *event) { events.insert(eventName(event, &seat == &server_.player[0] ? "the human" : "an opponent")); }
    void noteResult() {
        const Player &turnPlayer = server_.player[server_.pos2ply(server_.turn_player)];
        int winners = 0;
        bool isReady = false;
        for (const Player &seat : server_.player) {
            isReady |= !Player(seat).waits().empty();
            if (!seat.isWinner)
                continue;
            ++winners;
            const WinningHand &hand = seat.max_win_hand;
            const bool isConcealed = hand.robbingKan && std::ranges::any_of(turnPlayer.shown, [&](const Set &meld) { return meld.start.type() == hand.winning_tile.type() && !meld.show; });
            if (hand.robbingKan)
                note(seat, isConcealed ? "{} robs a concealed kan" : "{} robs a kan");
            if (seat.isFlowerWin)
                note(seat, hand.self_pick ? "{} wins by flowers" : "{} wins with the flower of another seat");
            else if (server_.deck.tileRemain() <= 0)
                note(seat, hand.self_pick ? "{} wins with the last tile of the wall" : "{} wins with the last discard");
            if (hand.self_pick && hand.get_bao() >= 0)
                note(server_.player[server_.pos2ply(hand.get_bao())], "{} pays for the self-drawn win of another seat");
            const bool isDealer = seat.position == 0;
            if (isDealer && server_.numDealer > 0)
                events.insert("the dealer stays");
            if (isDealer && server_.rule().agariBeDealer && dealerRepeats_ == Rule::maxNumDealer)
                events.insert("the dealer wins, but has stayed too often");
        }
        if (winners == 2 || winners == 3)
            events.insert(winners == 2 ? "two seats win" : "three seats win");
        if (winners == 0)
            events.insert(isReady ? "nobody wins, although a hand is ready" : "nobody wins, and no hand is ready");
        if (server_.numRound == 16)
            events.insert("the last wind ends");
    }
    const Server &server_;
    int dealerRepeats_ = 0;
    bool wasFinished_ = true;
};

// Runs frames until all tiles of a round are dealt.
void waitForDeal(Game &game, GreedyOpponents &opponents) {
    const Playing &table = *Playing::share();
    const auto step = [&] {
        opponents.takeSeats();
        game.loop().step(kFrameSeconds);
    };
    if (!stepUntil(step, [&] { return !table.client.resumeGame && table.initHandFinish(); }))
        throw std::runtime_error("the tiles were not dealt");
}

// Deals a prepared round at this table, as if it had been interrupted before the first turn.
void deal(Game &game, const PreparedRound &round, int humanWind, GreedyOpponents &opponents) {
    Playing &table = *Playing::share();
    GameRecord &record = table.battle().Data->lastGame;
    record.ordering = wallFor(round, table.rule.mj_type);
    record.playerActions.clear();
    record.numRound = round.round;
    record.numDealer = round.dealerRepeats;
    record.startDealer = (8 - round.round % 4 - humanWind) % 4; // with each round, the next seat becomes the dealer
    table.battle().Save();
    table.resumeGame();
    waitForDeal(game, opponents);
    if (round.tilesInWall == 0)
        return;
    const auto shortenWall = [&](TableState &state) {
        state.deck.setTileRemain(round.tilesInWall);
        for (Player &seat : state.player)
            seat.tileRemain = round.tilesInWall;
    };
    shortenWall(table.server);
    shortenWall(table.client);
}

class RareEventsTest : public testing::TestWithParam<MJ_TYPE> {};

// Each round is played until the second turn of the next one, which has to begin correctly, too.
TEST_P(RareEventsTest, TheTableShowsWhatTheServerKnows) {
    const TemporaryStorage storage;
    SoundCounter sounds;
    const MJ_TYPE variant = GetParam();
    Game game(launchOptionsFor(variant, storage.path()));
    constexpr int kFastest = 4;
    UserSetting::Share->SetSpeed(kFastest);
    Playing &table = *Playing::share();
    Server &server = table.server;
    EventRecorder recorder(server);
    GreedyOpponents opponents(server);
    waitForDeal(game, opponents);
    const auto isKnown = [=](const Variants &variants) { return std::ranges::count(variants, variant) > 0; };
    for (const PreparedRound &round : kRounds)
        for (const int humanWind : isKnown(round.variants) ? round.humanWinds : std::vector<int>()) {
            SCOPED_TRACE(std::string(round.name) + ", the human has wind " + std::to_string(humanWind));
            deal(game, round, humanWind, opponents);
            sounds.clear();
            TableCheck check(table, &sounds);
            GreedyHuman human(game);
            human.passesUpWins = round.humanPassesUpWins;
            const auto isOver = [&] { return check.events.rounds > 0 && server.gameStart && server.turnNumber > 2; };
            constexpr int kMaxFrames = 5'000;
            for (int frame = 0; frame < kMaxFrames && !isOver(); ++frame) {
                opponents.takeSeats();
                human.step(kFrameSeconds);
                recorder.update(); // before and after the opponents' moves, because some events end with the next move
                opponents.move();
                recorder.update();
                ASSERT_EQ(check.afterFrame(), "") << "in frame " << frame;
            }
            ASSERT_TRUE(isOver()) << "the match does not continue after turn " << table.client.turnNumber << ", waiting for the seats " << server.unansweredSeats();
        }
    for (const auto &[name, variants] : kEvents)
        for (const char *who : {"the human", "an opponent"})
            EXPECT_EQ(recorder.events.contains(eventName(name, who)), isKnown(variants)) << eventName(name, who);
}

INSTANTIATE_TEST_SUITE_P(, RareEventsTest, testing::ValuesIn(kAll), [](const auto &info) { return std::string(enumName(info.param)); });

} // namespace
