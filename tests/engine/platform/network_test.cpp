#include "engine/platform/network.h"

#include "base/files.h"
#include "tests/support/temporary_storage.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <linux/filter.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

namespace {

using namespace std::chrono_literals;

// A TCP server on this machine. Accepts one connection at a time and passes its socket to `serve`.
class LocalServer {
public:
    explicit LocalServer(std::function<void(int socket)> serve) : listener_(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof(address);
        bind(listener_, reinterpret_cast<sockaddr *>(&address), size);
        listen(listener_, 8);
        getsockname(listener_, reinterpret_cast<sockaddr *>(&address), &size);
        port = ntohs(address.sin_port);
        thread_ = std::thread([this, serve = std::move(serve)] {
            for (int client; (client = accept(listener_, nullptr, nullptr)) >= 0; close(client))
                serve(client);
        });
    }
    ~LocalServer() {
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }
    void setReceiveBuffer(int size) const { setsockopt(listener_, SOL_SOCKET, SO_RCVBUF, &size, sizeof size); }
    int port = 0;

private:
    int listener_;
    std::thread thread_;
};

// Returns the text up to and including `end`, or everything that arrived if the connection ends before.
std::string readUntil(int socket, std::string_view end) {
    std::string text;
    for (char c; !text.ends_with(end) && read(socket, &c, 1) == 1;)
        text += c;
    return text;
}

std::string readUntilClosed(int socket) { return readUntil(socket, "text that is never sent"); }

void sendAll(int socket, std::string_view text) {
    while (!text.empty()) {
        const ssize_t sent = ::send(socket, text.data(), text.size(), MSG_NOSIGNAL);
        if (sent <= 0)
            return;
        text.remove_prefix(static_cast<std::size_t>(sent));
    }
}

// Waits up to 50 seconds, because the machine can be busy.
template <class Condition>
bool waitUntil(Condition condition) {
    for (int i = 0; i < 10'000 && !condition(); ++i)
        std::this_thread::sleep_for(5ms);
    return condition();
}

struct NetworkTest : ::testing::Test {
    NetworkTest() { setenv("no_proxy", "127.0.0.1", 1); }
    Network network;
};

TEST_F(NetworkTest, FetchesPagesSendsFormsAndReportsErrors) {
    std::string received; // the last request
    LocalServer server([&received](int socket) {
        received = readUntil(socket, "\r\n\r\n");
        if (received.starts_with("POST"))
            received += readUntil(socket, "end");
        if (received.find("/silent") != received.npos)
            readUntilClosed(socket);
        const bool isMissing = received.find("/missing") != received.npos;
        sendAll(socket, (isMissing ? "HTTP/1.1 404 No\r\n" : "HTTP/1.1 200 OK\r\n") + std::string("Connection: close\r\n\r\n0123456789"));
        if (received.find("/long") != received.npos)
            sendAll(socket, std::string(100'000, 'x')); // arrives in several parts
    });
    const std::string base = "http://127.0.0.1:" + std::to_string(server.port);
    const auto fetch = [&](WebRequest request) {
        const WebCallRef call = network.fetch(std::move(request));
        EXPECT_TRUE(waitUntil([&] { return call->done(); }));
        return call->reply();
    };
    const WebReply page = fetch({.address = base + "/page"});
    EXPECT_EQ(page.status, 200);
    EXPECT_EQ(page.body, "0123456789");
    EXPECT_EQ(page.error, "");

    fetch({.address = base, .body = formBody({{"a b", "1&2"}, {"c", "end"}}), .headers = {{"X-One", "1"}, {"X-Two", "2\r\nX-Bad: 3"}}});
    EXPECT_TRUE(received.starts_with("POST / ")) << received;
    EXPECT_TRUE(received.ends_with("\r\n\r\na%20b=1%262&c=end")) << received;
    EXPECT_NE(received.find("X-One: 1"), received.npos);
    EXPECT_EQ(received.find("X-Bad"), received.npos);

    EXPECT_EQ(fetch({.address = base + "/missing"}).status, 404);
    const WebRequest failing[] = {{.address = base + "/missing"},
                                  {.address = base + "/page", .limit = 9}, // each limit is shorter than the reply
                                  {.address = base + "/long", .limit = 50'000},
                                  {.address = "file:///etc/hostname"},
                                  {.address = base + "/silent", .timeout = 0.1}};
    for (const WebRequest &failingRequest : failing)
        EXPECT_NE(fetch(failingRequest).error, "") << failingRequest.address;
}

TEST_F(NetworkTest, ConnectionsSendReceiveAndNoticeWhenTheServerCloses) {
    LocalServer server([](int socket) { sendAll(socket, "<" + readUntil(socket, "~") + ">"); });
    const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port});
    EXPECT_TRUE(connection->send(std::string(300000, 'x'))); // queued until the connection is open; too much for one call to the socket
    EXPECT_TRUE(connection->send("~"));
    ASSERT_TRUE(waitUntil([&] { return connection->state() == TcpConnection::State::Closed; })) << connection->error();
    EXPECT_EQ(connection->receive(), "<" + std::string(300000, 'x') + "~>");
    EXPECT_FALSE(connection->send("too late"));
}

TEST_F(NetworkTest, TheServerNoticesClosedAndDestroyedConnections) {
    std::vector<std::string> received;
    std::atomic<int> closedCount = 0;
    LocalServer server([&](int socket) {
        received.push_back(readUntilClosed(socket));
        ++closedCount;
    });
    for (const bool close : {true, false}) {
        TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port});
        ASSERT_TRUE(waitUntil([&] { return connection->state() == TcpConnection::State::Open; }));
        connection->send("bye");
        if (close)
            connection->close();
        else
            connection.reset();
        EXPECT_TRUE(waitUntil([&] { return closedCount == (close ? 1 : 2); }));
    }
    EXPECT_EQ(received.at(0), "bye");
}

TEST_F(NetworkTest, DeliversEverythingThatWasSentBeforeTheConnectionWasClosed) {
    std::atomic<std::size_t> receivedSize = 0;
    LocalServer server([&](int socket) { receivedSize = readUntil(socket, "~").size(); });
    const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port});
    connection->send(std::string(1 << 20, 'x') + "~"); // the connection is not open yet
    connection->close();
    EXPECT_TRUE(waitUntil([&] { return receivedSize == (1u << 20) + 1; })) << receivedSize;
}

// The client closes the connection itself, or destroys it, or destroys the whole network, before or after the connection has opened.
TEST_F(NetworkTest, DeliversTheLastMessageHoweverTheConnectionEnds) {
    std::atomic<int> received = 0;
    LocalServer server([&](int socket) {
        sendAll(socket, "never read by the client");
        received += readUntil(socket, "~") == "bye~";
    });
    for (int i = 0; i < 100; ++i) {
        Network shortLived;
        const TcpConnectionRef connection = (i % 2 ? network : shortLived).connect({.host = "127.0.0.1", .port = server.port});
        const bool waitsUntilOpen = i % 4 < 2, closesConnection = i % 8 < 4;
        if (waitsUntilOpen)
            waitUntil([&] { return connection->state() == TcpConnection::State::Open; });
        connection->send("bye~");
        if (closesConnection)
            connection->close();
    }
    EXPECT_TRUE(waitUntil([&] { return received == 100; })) << received;
}

TEST_F(NetworkTest, ReceivesTheServersLastMessageEvenIfSendingFails) {
    LocalServer server([](int socket) { sendAll(socket, "the server is closed"); });
    for (int i = 0; i < 50; ++i) {
        const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port});
        EXPECT_TRUE(waitUntil([&] { return !connection->send(std::string(1000, 'x')); }));
        EXPECT_EQ(connection->receive(), "the server is closed") << connection->error();
    }
}

TEST_F(NetworkTest, ConnectionsFailInsteadOfWaitingForever) {
    LocalServer server([](int socket) { readUntilClosed(socket); });
    const TcpTarget targets[] = {{.host = "127.0.0.1", .port = 1},                                  // no server
                                 {.host = "127.0.0.1", .port = server.port, .silenceTimeout = 0.1}, // a server that sends nothing
                                 {.host = "user@127.0.0.1/", .port = server.port},                  // not a host name
                                 {.host = "127.0.0.1", .port = 70000}};                             // the highest port is 65535
    for (const TcpTarget &target : targets) {
        const TcpConnectionRef connection = network.connect(target);
        EXPECT_TRUE(waitUntil([&] { return connection->state() == TcpConnection::State::Failed; })) << target.host << target.port;
        EXPECT_NE(connection->error(), "");
    }
}

// A phone that leaves its Wi-Fi hears nothing more from the server, not even that the connection has ended.
TEST_F(NetworkTest, AnIdleConnectionFailsWhenThePeerCannotBeReached) {
    std::atomic<bool> hasFailed = false;
    LocalServer server([&](int socket) {
        sock_filter ignoreAll = BPF_STMT(BPF_RET | BPF_K, 0); // the system drops whatever arrives, and confirms nothing
        const sock_fprog filter{1, &ignoreAll};
        EXPECT_EQ(setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof filter), 0);
        waitUntil([&] { return hasFailed.load(); });
    });
    const TcpConnectionRef connection =
        network.connect({.host = "127.0.0.1", .port = server.port, .deliveryTimeout = 1, .checksIdlePeer = true});
    EXPECT_TRUE(waitUntil([&] { return connection->state() == TcpConnection::State::Failed; }));
    EXPECT_TRUE(connection->wasOpen());
    hasFailed = true;
}

// Only for a server that the game does not know yet: a known one has encrypted before, so it is merely disturbed.
TEST_F(NetworkTest, SaysThatANewServerDoesNotEncryptButNotIfItCannotBeReached) {
    const TemporaryStorage storage;
    const std::string noFile = storage.path() + "no_file.txt", knownServerFile = storage.path() + "known_server.txt";
    ASSERT_TRUE(Files::current().write(knownServerFile, "the server's key"));
    LocalServer silentServer([](int socket) { readUntilClosed(socket); });
    LocalServer plainServer([](int socket) { sendAll(socket, "hello"); });
    const struct {
        int port;
        std::string knownServerFile;
        SecurityProblem problem;
    } kCases[] = {{silentServer.port, noFile, SecurityProblem::NoEncryption},
                  {plainServer.port, noFile, SecurityProblem::NoEncryption},
                  {1, noFile, SecurityProblem::None},
                  {silentServer.port, knownServerFile, SecurityProblem::None}};
    for (const auto &[port, file, problem] : kCases) {
        const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = port, .connectTimeout = 0.3, .knownServerFile = file});
        EXPECT_TRUE(waitUntil([&] { return connection->state() == TcpConnection::State::Failed; }));
        EXPECT_EQ(connection->securityProblem(), problem) << connection->error();
    }
}

// The game may have sent the same request again in the meantime.
TEST_F(NetworkTest, DeliversNothingMoreAfterAConnectionHasFailed) {
    constexpr std::size_t kRequestSize = 300'000; // much more than the server's system accepts before the server reads it
    std::atomic<bool> hasFailed = false, isRead = false;
    std::atomic<std::size_t> receivedSize = 0;
    LocalServer server([&](int socket) {
        waitUntil([&] { return hasFailed.load(); });
        std::this_thread::sleep_for(50ms); // the connection is being closed
        receivedSize = readUntilClosed(socket).size();
        isRead = true;
    });
    server.setReceiveBuffer(4096);
    const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port, .silenceTimeout = 0.2});
    connection->send(std::string(kRequestSize, 'x'));
    ASSERT_TRUE(waitUntil([&] { return connection->state() == TcpConnection::State::Failed; }));
    hasFailed = true;
    ASSERT_TRUE(waitUntil([&] { return isRead.load(); }));
    EXPECT_LT(receivedSize, kRequestSize);
}

TEST_F(NetworkTest, TheSilenceTimeoutStartsWhenTheConnectionOpens) {
    LocalServer server([](int socket) { readUntilClosed(socket); });
    const TcpConnectionRef connection = network.connect({.host = "127.0.0.1", .port = server.port, .silenceTimeout = 60});
    ASSERT_TRUE(waitUntil([&] { return connection->state() != TcpConnection::State::Connecting; }));
    EXPECT_EQ(connection->state(), TcpConnection::State::Open) << connection->error();
}

TEST_F(NetworkTest, FailsRunningCallsWhenItIsDestroyed) {
    LocalServer server([](int socket) { readUntilClosed(socket); });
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
    EXPECT_FALSE(connection->send("too late"));
}

} // namespace
