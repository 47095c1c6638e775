#include "engine/platform/network.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

namespace {

using namespace std::chrono_literals;

// Takes one connection after the other on this machine and hands each to `serve`.
class LocalServer {
public:
    explicit LocalServer(std::function<void(int socket)> serve) : listener_(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(place);
        bind(listener_, reinterpret_cast<sockaddr *>(&place), size);
        listen(listener_, 8);
        getsockname(listener_, reinterpret_cast<sockaddr *>(&place), &size);
        port = ntohs(place.sin_port);
        thread_ = std::thread([this, serve = std::move(serve)] {
            for (int peer; (peer = accept(listener_, nullptr, nullptr)) >= 0; close(peer))
                serve(peer);
        });
    }
    ~LocalServer() {
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }
    int port = 0;

private:
    int listener_;
    std::thread thread_;
};

std::string readUntil(int socket, std::string_view end) {
    std::string text;
    for (char c; !text.ends_with(end) && read(socket, &c, 1) == 1;)
        text += c;
    return text;
}

void say(int socket, std::string_view text) {
    while (!text.empty()) {
        const ssize_t sent = ::send(socket, text.data(), text.size(), MSG_NOSIGNAL);
        if (sent <= 0)
            return;
        text.remove_prefix(static_cast<std::size_t>(sent));
    }
}

template <class Condition>
bool soon(Condition condition) {
    for (int i = 0; i < 10'000 && !condition(); ++i) // a busy machine may take its time
        std::this_thread::sleep_for(5ms);
    return condition();
}

struct NetworkTest : ::testing::Test {
    NetworkTest() { setenv("no_proxy", "127.0.0.1", 1); }
    Network network;
};

TEST_F(NetworkTest, PagesFormsAndFailures) {
    std::string asked;
    LocalServer server([&asked](int socket) {
        asked = readUntil(socket, "\r\n\r\n");
        if (asked.starts_with("POST"))
            asked += readUntil(socket, "end");
        if (asked.find("/silent") != asked.npos)
            readUntil(socket, "never");
        const bool missing = asked.find("/missing") != asked.npos;
        say(socket, (missing ? "HTTP/1.1 404 No\r\n" : "HTTP/1.1 200 OK\r\n") + std::string("Connection: close\r\n\r\n0123456789"));
        if (asked.find("/long") != asked.npos)
            say(socket, std::string(100'000, 'x')); // comes in several pieces
    });
    const std::string base = "http://127.0.0.1:" + std::to_string(server.port);
    const auto fetch = [&](WebRequest request) {
        const WebCallRef call = network.fetch(std::move(request));
        EXPECT_TRUE(soon([&] { return call->done(); }));
        return call->reply();
    };
    const WebReply page = fetch({.address = base + "/page"});
    EXPECT_EQ(page.status, 200);
    EXPECT_EQ(page.body, "0123456789");
    EXPECT_EQ(page.error, "");

    fetch({.address = base, .body = formBody({{"a b", "1&2"}, {"c", "end"}}), .headers = {{"X-One", "1"}, {"X-Two", "2\r\nX-Bad: 3"}}});
    EXPECT_TRUE(asked.starts_with("POST / ")) << asked;
    EXPECT_TRUE(asked.ends_with("\r\n\r\na%20b=1%262&c=end")) << asked;
    EXPECT_NE(asked.find("X-One: 1"), asked.npos);
    EXPECT_EQ(asked.find("X-Bad"), asked.npos);

    EXPECT_EQ(fetch({.address = base + "/missing"}).status, 404);
    const WebRequest failing[] = {{.address = base + "/missing"}, {.address = base + "/page", .limit = 9}, {.address = base + "/long", .limit = 50'000},
                                  {.address = "file:///etc/hostname"}, {.address = base + "/silent", .timeout = 0.1}};
    for (const WebRequest &request : failing)
        EXPECT_NE(fetch(request).error, "") << request.address;
}

TEST_F(NetworkTest, ConnectionsCarryTextBothWaysAndNoticeTheEnd) {
    LocalServer server([](int socket) { say(socket, "<" + readUntil(socket, "~") + ">"); });
    const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port});
    EXPECT_TRUE(connection->send(std::string(300000, 'x'))); // waits for the connection, and is more than a socket takes at once
    EXPECT_TRUE(connection->send("~"));
    ASSERT_TRUE(soon([&] { return connection->state() == TcpConnection::State::Closed; })) << connection->error();
    EXPECT_EQ(connection->receive(), "<" + std::string(300000, 'x') + "~>");
    EXPECT_FALSE(connection->send("late"));
}

TEST_F(NetworkTest, ClosedAndForgottenConnectionsEndAtTheServerToo) {
    std::vector<std::string> heard;
    std::atomic<int> ended = 0;
    LocalServer server([&](int socket) {
        heard.push_back(readUntil(socket, "never"));
        ++ended;
    });
    for (const bool close : {true, false}) {
        TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port});
        ASSERT_TRUE(soon([&] { return connection->state() == TcpConnection::State::Open; }));
        connection->send("bye");
        if (close)
            connection->close();
        else
            connection.reset();
        EXPECT_TRUE(soon([&] { return ended == (close ? 1 : 2); }));
    }
    EXPECT_EQ(heard.at(0), "bye");
}

TEST_F(NetworkTest, AllThatWasSentBeforeTheCloseArrives) {
    std::atomic<std::size_t> heard = 0;
    LocalServer server([&](int socket) { heard = readUntil(socket, "~").size(); });
    const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port});
    connection->send(std::string(1 << 20, 'x') + "~"); // the connection does not even stand yet
    connection->close();
    EXPECT_TRUE(soon([&] { return heard == (1u << 20) + 1; })) << heard;
}

TEST_F(NetworkTest, EveryGoodbyeArrives) {
    std::atomic<int> heard = 0;
    LocalServer server([&](int socket) {
        say(socket, "not read by anybody");
        heard += readUntil(socket, "~") == "bye~";
    });
    for (int i = 0; i < 100; ++i) {
        Network shortLived;
        const TcpConnectionRef connection = (i % 2 ? network : shortLived).connect({.host = "127.0.0.1", .port = server.port});
        if (i % 4 < 2)
            soon([&] { return connection->state() == TcpConnection::State::Open; });
        connection->send("bye~");
        if (i % 8 < 4)
            connection->close();
    }
    EXPECT_TRUE(soon([&] { return heard == 100; })) << heard;
}

TEST_F(NetworkTest, TheLastWordsOfAServerAreHeardWhenSendingFails) {
    LocalServer server([](int socket) { say(socket, "closed for tonight"); });
    for (int i = 0; i < 50; ++i) {
        const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port});
        EXPECT_TRUE(soon([&] { return !connection->send(std::string(1000, 'x')); }));
        EXPECT_EQ(connection->receive(), "closed for tonight") << connection->error();
    }
}

TEST_F(NetworkTest, ConnectionsFailInsteadOfWaitingForever) {
    LocalServer server([](int socket) { readUntil(socket, "never"); });
    const TcpTarget targets[] = {{.host = "127.0.0.1", .port = 1},
                                 {.host = "127.0.0.1", .port = server.port, .silenceTimeout = 0.1},
                                 {.host = "user@127.0.0.1/", .port = server.port},
                                 {.host = "127.0.0.1", .port = 70000}};
    for (const TcpTarget &target : targets) {
        const TcpConnectionRef connection = network.connect(target);
        EXPECT_TRUE(soon([&] { return connection->state() == TcpConnection::State::Failed; })) << target.host << target.port;
        EXPECT_NE(connection->error(), "");
    }
}

TEST_F(NetworkTest, SilenceCountsFromTheOpening) {
    LocalServer server([](int socket) { readUntil(socket, "never"); });
    const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port, .silenceTimeout = 60});
    ASSERT_TRUE(soon([&] { return connection->state() != TcpConnection::State::Connecting; }));
    EXPECT_EQ(connection->state(), TcpConnection::State::Open) << connection->error();
}

TEST_F(NetworkTest, EndsWhileCallsStillRun) {
    LocalServer server([](int socket) { readUntil(socket, "never"); });
    WebCallRef call;
    TcpConnectionRef connection;
    {
        Network shortLived;
        call = shortLived.fetch({.address = "http://127.0.0.1:" + std::to_string(server.port)});
        connection = shortLived.connect({.host = "127.0.0.1", .port = server.port});
    }
    EXPECT_TRUE(call->done());
    EXPECT_NE(call->reply().error, "");
    EXPECT_EQ(connection->state(), TcpConnection::State::Failed);
    EXPECT_FALSE(connection->send("late"));
}

} // namespace
