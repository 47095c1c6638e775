#include "base/saving_thread.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <optional>

namespace {

// While "match 1" is being written, three more versions of two files join the queue. "match 3" replaces "match 2" there.
TEST(SavingThread, WritesOnlyTheNewestVersionOfEachQueuedFile) {
    for (const bool isDestroyed : {false, true}) {
        std::vector<std::string> written;
        std::promise<void> firstWriteStarted, allQueued;
        const auto slowWrite = [&](const char *version) {
            return [&written, version] {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                written.emplace_back(version);
            };
        };
        std::optional<SavingThread> thread(std::in_place);
        thread->save("match", [&] {
            firstWriteStarted.set_value();
            allQueued.get_future().wait();
            written.emplace_back("match 1");
        });
        firstWriteStarted.get_future().wait();
        thread->save("match", slowWrite("match 2"));
        thread->save("backup", slowWrite("backup 1"));
        thread->save("match", slowWrite("match 3"));
        allQueued.set_value();
        isDestroyed ? thread.reset() : thread->waitUntilSaved();
        EXPECT_EQ(written, (std::vector<std::string>{"match 1", "match 3", "backup 1"})) << (isDestroyed ? "destroyed" : "waited for");
    }
}

} // namespace
