#include "connection/local_server.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

namespace {

// A server that tells how often it was started as its port, and dies twice.
constexpr const char *kFrail = R"(#!/bin/sh
echo >> "$2/starts"
starts=$(wc -l < "$2/starts")
echo $starts
[ $starts -lt 3 ] || cat
)";

TEST(LocalServer, ADeadOneIsStartedAgainForTheNextRequest) {
    const auto folder = std::filesystem::temp_directory_path() / ("frail-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    const std::string program = folder / "server";
    std::ofstream(program) << kFrail;
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    {
        GameServerLine line;
        LocalServer server;
        ASSERT_TRUE(server.start(program, folder, "", false, line));
        const auto comesTo = [&](int port) {
            for (int left = 5000; !(line.ready() && line.port == port) && left > 0; --left)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return line.port == port;
        };
        for (const int port : {1, 2, 3})
            EXPECT_TRUE(comesTo(port)) << port;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        EXPECT_TRUE(line.ready());
        EXPECT_EQ(line.port, 3) << "this one lives";
        EXPECT_FALSE(LocalServer().start(folder / "none", folder, "", false, line));
    }
    std::filesystem::remove_all(folder);
}

} // namespace
