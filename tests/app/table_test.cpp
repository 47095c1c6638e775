#include "tests/support/table_player.h"

#include <gtest/gtest.h>

#include <filesystem>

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
    Playing &table = *Playing::share();
    bool placings = false;
    int turn = 0, silent = 0;
    for (int frame = 0; frame < 200'000 && !(placings && table.client.gameStart && !table.client.gameFinish); ++frame) {
        person.frame(0.05);
        placings |= table.winning->PlacingPanel->object().active();
        const int now = table.client.turnNumber * 100 + table.client.numRound * 10 + table.client.gameFinish;
        silent = now == turn ? silent + 1 : 0;
        turn = now;
        ASSERT_LT(silent, 2'000) << "the table waits at turn " << table.client.turnNumber << ", round " << table.client.numRound << ", engine at "
                                 << table.server.turnNumber << ", silent seats " << table.server.silentSeats();
    }
    EXPECT_TRUE(placings);
}

INSTANTIATE_TEST_SUITE_P(, EveryVariant,
                         testing::Values(MJ_TYPE::Korvane, MJ_TYPE::CANTON, MJ_TYPE::TAIWAN, MJ_TYPE::ZUNGJUNG, MJ_TYPE::JAPAN, MJ_TYPE::TW16),
                         [](const auto &info) { return std::string(enumName(info.param)); });

} // namespace
