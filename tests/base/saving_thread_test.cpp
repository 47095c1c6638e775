#include "base/saving_thread.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <optional>

namespace {

TEST(SavingThread, WhoeverWaitsForItFindsTheNewestOfEachFileWritten) {
    for (const bool isDestroyed : {false, true}) {
        std::vector<std::string> written;
        std::promise<void> begun, queued;
        const auto slowly = [&](const char *version) {
            return [&written, version] {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                written.emplace_back(version);
            };
        };
        std::optional<SavingThread> thread(std::in_place);
        thread->save("match", [&] {
            begun.set_value();
            queued.get_future().wait();
            written.emplace_back("match 1");
        });
        begun.get_future().wait();
        thread->save("match", slowly("match 2"));
        thread->save("backup", slowly("backup 1"));
        thread->save("match", slowly("match 3"));
        queued.set_value();
        isDestroyed ? thread.reset() : thread->finish();
        EXPECT_EQ(written, (std::vector<std::string>{"match 1", "match 3", "backup 1"})) << (isDestroyed ? "destroyed" : "finished");
    }
}

} // namespace
