// The thread behind Network: carries out all requests and connections at once.
#pragma once

#include "engine/platform/network.h"

#include <mutex>
#include <thread>

class Transfer; // one request or connection

class NetworkWorker {
public:
    NetworkWorker();
    ~NetworkWorker();

    WebCallRef fetch(WebRequest request);
    TcpConnectionRef connect(TcpTarget target);

private:
    void add(std::unique_ptr<Transfer> transfer);
    void run();
    bool takeNew(); // false: the end
    void reportFinished();
    void serveAll();
    void wait();

    std::shared_ptr<void> transfers_; // the library's list; connections wake it and keep it
    std::mutex mutex_;
    std::vector<std::unique_ptr<Transfer>> new_;
    bool stopping_ = false;
    std::vector<std::unique_ptr<Transfer>> running_; // the thread's own
    std::thread thread_;
};
