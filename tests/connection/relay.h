// Relay: stands between the game and its server, on a real socket, and does to the line what happens to lines: a test says
// for each request whether it passes, and what comes back. Without a server behind it, it answers by itself.
#pragma once

#include "calls/api_request.h"
#include "calls/blocking_call.h"
#include "foundation/core/build_settings.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <mutex>
#include <thread>

class Relay {
public:
    // What goes back to the game, on its socket. The answer is the server's, scrambled, its end mark included.
    using Way = std::function<void(int line, const ApiRequest &request, const std::string &answer)>;

    Relay() : door_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        if (bind(door_, reinterpret_cast<sockaddr *>(&address), length) != 0 || listen(door_, 16) != 0)
            throw std::runtime_error("no port for the relay");
        getsockname(door_, reinterpret_cast<sockaddr *>(&address), &length);
        port = ntohs(address.sin_port);
        thread_ = std::thread([this] { serve(); });
    }
    ~Relay() {
        ends_ = true;
        thread_.join();
        close(door_);
    }

    int port = 0;
    std::atomic<int> server = 0;                                 // its port; 0: there is none
    std::function<std::string(const ApiRequest &)> answers = {}; // without one; set it before the first request
    void setWay(Way way) {
        const std::lock_guard lock(mutex_);
        way_ = std::move(way);
    }

    std::vector<APIRequestFunc> heard() {
        const std::lock_guard lock(mutex_);
        return heard_;
    }
    static void send(int line, std::string_view bytes) { (void)!::send(line, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

private:
    void serve() {
        while (!ends_) {
            pollfd wait{door_, POLLIN, 0};
            if (poll(&wait, 1, 10) <= 0)
                continue;
            const int line = accept4(door_, nullptr, nullptr, SOCK_CLOEXEC);
            hear(line);
            close(line);
        }
    }
    void hear(int line) {
        ScrambledText text;
        std::optional<ApiRequest> request;
        for (char piece[4096]; !request;) {
            const ssize_t length = read(line, piece, sizeof piece);
            if (length <= 0)
                return;
            text.add({piece, static_cast<std::size_t>(length)});
            if (text.mayBeComplete())
                request = ApiRequest::parse(scrambler_.DecodeStr(text.text()));
        }
        const std::string plain = server ? callAndWait(server, scrambler_, random_, request->text()) : answers ? answers(*request) : "";
        const std::string answer = scrambler_.EncodeStr(plain, random_) + Scrambler::kEnd;
        Way way;
        {
            const std::lock_guard lock(mutex_);
            heard_.push_back(request->func);
            way = way_;
        }
        way ? way(line, *request, answer) : send(line, answer);
    }

    int door_;
    Scrambler scrambler_{BuildSettings::current()};
    SeededRandom random_{1};
    std::mutex mutex_;
    Way way_;
    std::vector<APIRequestFunc> heard_;
    std::atomic<bool> ends_ = false;
    std::thread thread_;
};
