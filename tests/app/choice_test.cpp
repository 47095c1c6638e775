#include "app/game.h"

#include "base/files.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <unistd.h>

namespace {

TEST(GameChoice, ReadsItsWordsAndSaysWhichOneIsWrong) {
    GameChoice choice;
    EXPECT_EQ(choice.read({"--variant", "JAPAN", "--seed", "7", "--mode", "match", "--tv", "--size", "640x360", "--settings", ASSETS "settings.txt"}), "");
    EXPECT_EQ(choice.variant, MJ_TYPE::JAPAN);
    EXPECT_EQ(choice.seed, 7);
    EXPECT_EQ(choice.options.height, 360);
    const std::vector<std::string_view> wrong[] = {{"--variant", "Japan "}, {"--seed", "-1"},  {"--seed", "7x"}, {"--mode", "long"},
                                                   {"--size", "640"},       {"--samples", "99"}, {"--seed"},       {"--sed", "7"},
                                                   {"--settings", "no/such/file"}, {"--language", "Klingon"}};
    for (const auto &words : wrong)
        EXPECT_NE(GameChoice().read(words).find(words[0]), std::string::npos) << words[0];
}

TEST(GameChoice, SaysWhatTheGameCannotBeginWithout) {
    GameChoice choice;
    choice.storage = testing::TempDir();
    EXPECT_EQ(choice.lacks(), "");
    choice.scene = "NoSuchScene";
    EXPECT_NE(choice.lacks().find("NoSuchScene"), std::string::npos);
    const std::string settings = testing::TempDir() + "keyless-" + std::to_string(::getpid());
    ASSERT_TRUE(Files::current().write(settings, "cipher.key = c2hvcnQ="));
    choice.settings = settings;
    EXPECT_NE(choice.lacks().find("cipher.key"), std::string::npos);
    Files::current().remove(settings);
    const char *const before = std::getenv("HOME");
    const std::string home = before ? before : "";
    ::unsetenv("HOME");
    ::unsetenv("XDG_DATA_HOME");
    choice.storage.clear();
    EXPECT_NE(choice.lacks().find("--storage"), std::string::npos);
    if (before)
        ::setenv("HOME", home.c_str(), 1);
}

} // namespace
