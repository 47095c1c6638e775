// Network: web pages and TCP connections. One worker thread carries all of them, nobody waits in a call: whoever
// asked looks once a frame whether something has come. A page that nobody holds any more is given up; a connection is
// closed then. A test puts a Network of its own in place and answers through the same objects.
//
//     const WebCallRef call = Network::current().fetch({.address = "https://example.com/"});
//     const auto done = [call] { return call->done(); }; // named: GCC 12 destroys what an awaited lambda holds twice
//     co_await until(done);
//     if (call->reply().error.empty()) read(call->reply().body);
#pragma once

#include "base/replaceable.h"

#include <cstddef>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct WebRequest {
    std::string address;                                      // http or https
    std::optional<std::string> body = {};                     // with one it is a POST
    std::vector<std::pair<std::string, std::string>> headers = {}; // names and values
    double timeout = 30;                                      // seconds for all of it
    std::size_t limit = 16 << 20;                             // bytes; a longer reply is a failure
};

struct WebReply {
    int status = 0;    // 200 and so on; 0: no reply at all
    std::string body;  // also that of a failure's page
    std::string error; // empty: it went well
};

class WebCall {
public:
    bool done() const;
    const WebReply &reply() const { return reply_; } // once done
    WebReply take() { return std::move(reply_); }    // the same for its last reader: a long one is not copied
    void finish(WebReply reply);                     // by the network

private:
    mutable std::mutex mutex_;
    bool done_ = false;
    WebReply reply_;
};
using WebCallRef = std::shared_ptr<WebCall>;

// The body of a form, for a request with the header "Content-Type" of "application/x-www-form-urlencoded".
std::string formBody(const std::vector<std::pair<std::string, std::string>> &fields);

struct TcpTarget {
    std::string host;
    int port = 0;
    double connectTimeout = 30;   // seconds, the search for the host's name included
    double silenceTimeout = 0;    // seconds without a byte in either direction after which an open one fails; 0: never
    std::size_t limit = 16 << 20; // bytes that may wait to be received; more is a failure
};

class TcpConnection {
public:
    enum class State { Connecting, Open, Closed, Failed };

    explicit TcpConnection(std::function<void()> wake = {}) : wake_(std::move(wake)) {}
    TcpConnection(const TcpConnection &) = delete;
    TcpConnection &operator=(const TcpConnection &) = delete;

    State state() const;
    std::string error() const; // of a failed one
    // Goes out in the background, also once the connection stands. False when it is over.
    bool send(std::string_view bytes);
    // What came since the last call; also what came before the end.
    std::string receive();
    void close(); // what was sent before still goes out, even when the game ends right after

    // --- For the network.
    void opened();
    void arrived(std::string_view bytes);
    void ended(std::string_view error); // empty: the other side closed it
    std::string takeSent();
    std::size_t unread() const;

private:
    bool isOver() const { return state_ == State::Closed || state_ == State::Failed; }
    mutable std::mutex mutex_;
    State state_ = State::Connecting;
    std::string error_, toSend_, received_;
    std::function<void()> wake_;
};
using TcpConnectionRef = std::shared_ptr<TcpConnection>;

class NetworkWorker;

class Network : public Replaceable<Network> {
public:
    Network();
    virtual ~Network(); // ends what still runs

    virtual WebCallRef fetch(WebRequest request);
    virtual TcpConnectionRef connect(TcpTarget target);

private:
    NetworkWorker &worker();
    std::unique_ptr<NetworkWorker> worker_; // from the first use on
};
