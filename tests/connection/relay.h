// Relay: forwards the game's requests to the game server over real sockets, so that a test can delay, damage or drop the replies.
// Without a server, the test creates the replies itself.
#pragma once

#include "calls/api_request.h"
#include "foundation/core/build_settings.h"
#include "tests/support/blocking_call.h"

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
    // Sends something back to the game through its socket. `reply` is the server's reply, encoded and with its end mark.
    using ReplySender = std::function<void(int socket, const ApiRequest &request, const std::string &reply)>;

    Relay() : listener_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        if (bind(listener_, reinterpret_cast<sockaddr *>(&address), length) != 0 || listen(listener_, 16) != 0)
            throw std::runtime_error("no port for the relay");
        getsockname(listener_, reinterpret_cast<sockaddr *>(&address), &length);
        port = ntohs(address.sin_port);
        thread_ = std::thread([this] { serve(); });
    }
    ~Relay() {
        isStopping_ = true;
        thread_.join();
        close(listener_);
    }

    int port = 0;
    std::atomic<int> serverPort = 0;                               // 0: there is no server
    std::function<std::string(const ApiRequest &)> makeReply = {}; // used without a server; set it before the first request
    void setReplySender(ReplySender replySender) {
        const std::lock_guard lock(mutex_);
        replySender_ = std::move(replySender);
    }

    std::vector<APIRequestFunc> receivedRequests() {
        const std::lock_guard lock(mutex_);
        return receivedRequests_;
    }
    static void send(int socket, std::string_view bytes) { (void)!::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

private:
    void serve() {
        while (!isStopping_) {
            pollfd wait{listener_, POLLIN, 0};
            if (poll(&wait, 1, 10) <= 0)
                continue;
            const int socket = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
            handleConnection(socket);
            close(socket);
        }
    }
    // Reads a request, gets the reply from the game server or from the test, and sends it back or lets the test do that.
    void handleConnection(int socket) {
        ScrambledText text;
        std::optional<ApiRequest> request;
        for (char buffer[4096]; !request;) {
            const ssize_t length = read(socket, buffer, sizeof buffer);
            if (length <= 0)
                return;
            text.add({buffer, static_cast<std::size_t>(length)});
            if (text.mayBeComplete())
                request = ApiRequest::parse(scrambler_.DecodeStr(text.text()));
        }
        std::string replyText;
        if (serverPort != 0)
            replyText = callAndWait(serverPort, scrambler_, random_, request->text());
        else if (makeReply)
            replyText = makeReply(*request);
        const std::string reply = scrambler_.EncodeStr(replyText, random_) + Scrambler::kEnd;
        ReplySender replySender;
        {
            const std::lock_guard lock(mutex_);
            receivedRequests_.push_back(request->func);
            replySender = replySender_;
        }
        if (replySender)
            replySender(socket, *request, reply);
        else
            send(socket, reply);
    }

    int listener_;
    Scrambler scrambler_{BuildSettings::current()};
    SeededRandom random_{1};
    std::mutex mutex_;
    ReplySender replySender_;
    std::vector<APIRequestFunc> receivedRequests_;
    std::atomic<bool> isStopping_ = false;
    std::thread thread_;
};
