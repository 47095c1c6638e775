// Stretcher: makes chosen passwords slow to guess, in threads of its own that leave the server's one the processor. Its
// queue is short: whoever finds no place comes back later, and nobody else waits for him.
#pragma once

#include "game_server/accounts.h"

#include <condition_variable>
#include <deque>
#include <future>
#include <mutex>
#include <thread>
#include <vector>

class Stretcher {
public:
    explicit Stretcher(std::string salt);

    // Not valid where there is no place.
    std::future<std::string> begin(ChosenPassword password);

private:
    void work(const std::stop_token &ends);

    std::string salt_;
    std::mutex mutex_;
    std::condition_variable_any hasWork_;
    std::deque<std::packaged_task<std::string()>> waiting_;
    std::vector<std::jthread> threads_; // the last member: they end before the rest goes
};
