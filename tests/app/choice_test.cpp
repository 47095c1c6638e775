#include "app/game.h"

#include "base/files.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace {

TEST(GameChoice, ReadsItsWordsAndSaysWhichOneIsWrong) {
    GameChoice choice;
    EXPECT_EQ(choice.read({"--variant", "JAPAN", "--seed", "7", "--mode", "match", "--tv", "--size", "640x360", "--settings", ASSETS "settings.txt"}), "");
    EXPECT_EQ(choice.variant, MJ_TYPE::JAPAN);
    EXPECT_EQ(choice.seed, 7);
    EXPECT_EQ(choice.options.height, 360);
    EXPECT_TRUE(choice.options.sizeForced);
    GameChoice quick;
    EXPECT_EQ(quick.read({"--mode", "quick"}), "");
    EXPECT_TRUE(quick.modeGiven && !quick.variantGiven);
    const std::vector<std::string_view> wrong[] = {{"--variant", "Japan "}, {"--seed", "-1"},  {"--seed", "7x"}, {"--mode", "long"},
                                                   {"--size", "640"},       {"--samples", "99"}, {"--seed"},       {"--sed", "7"},
                                                   {"--settings", "no/such/file"}, {"--language", "Klingon"}, {"--server", "club:door"}};
    for (const auto &words : wrong)
        EXPECT_NE(GameChoice().read(words).find(words[0]), std::string::npos) << words[0];
    EXPECT_EQ(choice.read({"--help"}), "");
    EXPECT_NE(choice.help.find("--variant"), std::string::npos);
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

struct Saves {
    std::vector<const char *> there; // folders from earlier
    const char *host, *hostAndPort;  // what each name uses
};

TEST(GameChoice, AServerHasTheSameSavesWithAndWithoutItsUsualPort) {
    const Saves kSaves[] = {
        {{}, "server_club", "server_club"},
        {{"server_club"}, "server_club", "server_club"},
        {{"server_club_3000"}, "server_club_3000", "server_club_3000"},
        {{"server_club", "server_club_3000"}, "server_club", "server_club_3000"},
    };
    for (const Saves &saves : kSaves) {
        const std::string storage = testing::TempDir() + "saves-" + std::to_string(::getpid()) + "/";
        for (const char *folder : saves.there)
            std::filesystem::create_directories(storage + folder);
        const auto used = [&](std::string_view server) {
            GameChoice choice;
            EXPECT_EQ(choice.read({"--storage", storage, "--server", server}), "");
            return choice.storageFolder().substr(storage.size());
        };
        EXPECT_EQ(used("club"), std::string(saves.host) + "/");
        EXPECT_EQ(used("club:3000"), std::string(saves.hostAndPort) + "/");
        EXPECT_EQ(used("club:4000"), "server_club_4000/") << "another server";
        EXPECT_EQ(used("::1"), used("[::1]:3000"));
        std::filesystem::remove_all(storage);
    }
}

} // namespace
