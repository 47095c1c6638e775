#include "app/game.h"

#include <gtest/gtest.h>

namespace {

TEST(GameChoice, ReadsItsWordsAndSaysWhichOneIsWrong) {
    GameChoice choice;
    EXPECT_EQ(choice.read({"--variant", "JAPAN", "--seed", "7", "--mode", "match", "--tv", "--size", "640x360", "--settings", ASSETS "settings.txt"}), "");
    EXPECT_EQ(choice.variant, MJ_TYPE::JAPAN);
    EXPECT_EQ(choice.seed, 7);
    EXPECT_EQ(choice.options.height, 360);
    const std::vector<std::string_view> wrong[] = {{"--variant", "Japan "}, {"--seed", "-1"},  {"--seed", "7x"}, {"--mode", "long"},
                                                   {"--size", "640"},       {"--samples", "99"}, {"--seed"},       {"--sed", "7"},
                                                   {"--settings", "no/such/file"}};
    for (const auto &words : wrong)
        EXPECT_NE(GameChoice().read(words).find(words[0]), std::string::npos) << words[0];
}

} // namespace
