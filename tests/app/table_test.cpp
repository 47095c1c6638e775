#include "tests/support/table_player.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

namespace {

class EveryVariant : public testing::TestWithParam<MJ_TYPE> {};

GameChoice choiceOf(MJ_TYPE variant, const std::string &storage) {
    GameChoice choice;
    choice.variant = variant;
    choice.variantGiven = true;
    choice.seed = 100;
    choice.storage = storage;
    choice.language = "en-US";
    choice.options.picture = GameOptions::None;
    return choice;
}

std::string describe(const Playing &table) {
    const Client &client = table.client;
    std::ostringstream text;
    text << "the table waits at turn " << client.turnNumber << " of round " << client.numRound << "; engine at " << table.server.turnNumber << ", silent seats "
         << table.server.silentSeats() << ", over " << table.server.gameFinish << "; own turn " << client.isTurnPlayer() << ", may discard " << client.readyToDiscard
         << ", offered " << client.actionAvailable << ", flower " << client.flowerWinChance << ", window " << client.waiting_someone << ", kan " << client.isKaning
         << ", locked " << table.inputLocked() << ", finger " << table.fingerDrawing << ", choices " << table.chiChoosing << table.ponChoosing << table.kanChoosing
         << table.reachChoosing << table.cancelOnly << ", hand";
    for (const Tile &tile : client.player[0].hand)
        text << ' ' << tile.print() << (tile.isLock ? "!" : "");
    return text.str();
}

class Storage {
public:
    Storage() : path_(std::filesystem::temp_directory_path() / ("table-" + std::to_string(::getpid()) + "/")) {}
    ~Storage() { std::filesystem::remove_all(path_); }
    std::string path() const { return path_.string(); }

private:
    std::filesystem::path path_;
};

// A whole match by touches, up to the placings and into the next one.
TEST_P(EveryVariant, aPersonPlaysAWholeMatch) {
    const Storage storage;
    Game game(choiceOf(GetParam(), storage.path()));
    ASSERT_TRUE(game.ready());
    UserSetting::Share->SetSpeed(4);
    TablePlayer person(game);
    person.skilled = true; // so that it wins, too
    Playing &table = *Playing::share();
    bool placings = false;
    int turn = 0, silent = 0;
    for (int frame = 0; frame < 200'000 && !(placings && table.client.gameStart && !table.client.gameFinish); ++frame) {
        person.frame(0.05);
        placings |= table.winning->PlacingPanel->object().active();
        const int now = table.client.turnNumber * 100 + table.client.numRound * 10 + table.client.gameFinish;
        silent = now == turn ? silent + 1 : 0;
        turn = now;
        ASSERT_LT(silent, 2'000) << describe(table);
    }
    EXPECT_TRUE(placings);
}

// A TV remote has arrows and a confirm key, nothing else.
TEST(Table, isPlayedWithArrowsAndEnterAlone) {
    const Storage storage;
    GameChoice choice = choiceOf(MJ_TYPE::Korvane, storage.path());
    choice.tv = true;
    Game game(choice);
    UserSetting::Share->SetSpeed(4);
    Playing &table = *Playing::share();
    SeededRandom random(5);
    constexpr KeyCode kKeys[] = {KeyCode::Return, KeyCode::Return, KeyCode::LeftArrow, KeyCode::RightArrow, KeyCode::Return};
    bool placings = false;
    for (int frame = 0; frame < 60'000 && !placings; ++frame) {
        const KeyCode key = table.fingerDrawing ? KeyCode::UpArrow : kKeys[random.range(0, 5)];
        if (frame % 4 == 0)
            game.loop().input.key(key, true);
        if (frame % 4 == 2 && !table.fingerDrawing)
            for (const KeyCode each : {KeyCode::Return, KeyCode::LeftArrow, KeyCode::RightArrow, KeyCode::UpArrow})
                game.loop().input.key(each, false);
        game.loop().step(0.05);
        placings = table.winning->PlacingPanel->object().active();
    }
    EXPECT_TRUE(placings) << "turn " << table.client.turnNumber << " of round " << table.client.numRound;
}

// Whoever gives up while the clock runs sees the placings; nothing goes on behind them, and the next match starts fresh.
TEST(Table, standsStillWhenAMatchIsAbandoned) {
    const Storage storage;
    GameChoice choice = choiceOf(MJ_TYPE::Korvane, storage.path());
    choice.mode = GameChoice::Mode::Match;
    Game game(choice);
    Playing &table = *Playing::share();
    const auto touch = [&game](SceneObject &object) {
        const Vec2 place = game.loop().widgets->toPixels(Vec2(object.position()));
        game.loop().input.touch(1, TouchPhase::Began, place);
        game.loop().step(0.05);
        game.loop().input.touch(1, TouchPhase::Ended, place);
        for (int frame = 0; frame < 40; ++frame)
            game.loop().step(0.05);
    };
    SceneObject &clock = table.hud->CountDownBarPanel->object();
    for (int frame = 0; frame < 20'000 && !clock.active(); ++frame)
        game.loop().step(0.05);
    ASSERT_TRUE(clock.active());
    touch(table.hud->QuitGameButton->object());
    touch(*UI_MessageBox::Share->Yes_btn);
    ASSERT_TRUE(table.winning->PlacingPanel->object().active());
    const int turn = table.server.turnNumber;
    for (int frame = 0; frame < 600; ++frame)
        game.loop().step(0.05);
    EXPECT_EQ(table.server.turnNumber, turn);
    EXPECT_FALSE(clock.active());
    touch(table.winning->PlacingPanel->button->object());
    EXPECT_FALSE(table.winning->PlacingPanel->object().active());
    EXPECT_FALSE(clock.active());
}

TEST(Table, takesUpAnInterruptedHand) {
    const Storage storage;
    std::vector<std::string> hand;
    int turn = 0;
    {
        GameChoice choice = choiceOf(MJ_TYPE::TW16, storage.path());
        choice.mode = GameChoice::Mode::Match;
        Game game(choice);
        UserSetting::Share->SetSpeed(4);
        TablePlayer person(game);
        const Playing &table = *Playing::share();
        for (int frame = 0; frame < 20'000 && table.server.turnNumber < 30; ++frame)
            person.frame(0.05);
        turn = table.server.turnNumber;
    } // as if the program had been killed: nothing is saved on the way out
    GameChoice again = choiceOf(MJ_TYPE::Korvane, storage.path());
    again.variantGiven = false;
    again.seed = -1;
    Game game(again);
    const Playing &table = *Playing::share();
    for (int frame = 0; frame < 3'000 && (table.client.resumeGame || !table.client.gameStart); ++frame)
        game.loop().step(0.05);
    EXPECT_FALSE(table.client.resumeGame);
    EXPECT_EQ(table.rule.mj_type, MJ_TYPE::TW16);
    EXPECT_TRUE(table.timeMode);
    EXPECT_GE(table.server.turnNumber, turn - 2);
    EXPECT_LE(table.server.turnNumber, turn + 1);
    TablePlayer person(game);
    for (int frame = 0; frame < 20'000 && !table.client.gameFinish; ++frame)
        person.frame(0.05);
    EXPECT_TRUE(table.client.gameFinish);
}

INSTANTIATE_TEST_SUITE_P(, EveryVariant,
                         testing::Values(MJ_TYPE::Korvane, MJ_TYPE::CANTON, MJ_TYPE::TAIWAN, MJ_TYPE::ZUNGJUNG, MJ_TYPE::JAPAN, MJ_TYPE::TW16),
                         [](const auto &info) { return std::string(enumName(info.param)); });

} // namespace
