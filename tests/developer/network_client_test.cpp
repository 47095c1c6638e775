#include "developer/network_client.h"

#include "base/replaceable.h"

#include <gtest/gtest.h>

namespace {

// A network whose connections exchange data with the test.
class FakeNetwork : public Network {
public:
    TcpConnectionRef connect(TcpTarget target) override {
        targets.push_back(target);
        return connection = std::make_shared<TcpConnection>();
    }
    std::vector<TcpTarget> targets;
    TcpConnectionRef connection;
};

// Each message ends with "~".
TEST(NetworkClient, ReturnsCompleteMessagesHoweverTheNetworkSplitsThem) {
    FakeNetwork network;
    const ScopedReplacement<Network> replacement(network);
    const std::string message = "2::5#3~3::10#10#31#10#3~";
    for (std::size_t cut = 0; cut <= message.size(); ++cut) {
        NetworkClient client;
        client.connect("10.0.0.1", 3001);
        EXPECT_TRUE(client.TryingToConnect());
        network.connection->markOpen();
        std::string received;
        for (const std::string &piece : {message.substr(0, cut), message.substr(cut)}) {
            network.connection->addReceived(piece);
            const std::string texts = client.getNetworkMessage();
            EXPECT_TRUE(texts.empty() || texts.ends_with('~')) << texts;
            received += texts;
        }
        EXPECT_EQ(received, message);
    }
}

TEST(NetworkClient, ReturnsTheLastMessageAfterTheConnectionHasEnded) {
    FakeNetwork network;
    const ScopedReplacement<Network> replacement(network);
    NetworkClient client;
    client.send("5::"); // is lost without a connection
    client.connect("10.0.0.1", 3001);
    network.connection->markOpen();
    client.connect("10.0.0.2", 3002);
    EXPECT_EQ(network.targets.size(), 1U) << "opened a second connection";
    client.send("5::");
    EXPECT_EQ(network.connection->takeQueued(), "5::~");
    network.connection->addReceived("6::~");
    network.connection->markEnded("");
    EXPECT_TRUE(client.Connected());
    EXPECT_EQ(client.getNetworkMessage(), "6::~");
    EXPECT_FALSE(client.Connected());
}

// Otherwise a faulty server could use up the memory.
TEST(NetworkClient, ClosesTheConnectionIfAMessageNeverEnds) {
    FakeNetwork network;
    const ScopedReplacement<Network> replacement(network);
    NetworkClient client;
    client.connect("10.0.0.1", 3001);
    network.connection->markOpen();
    for (int piece = 0; piece < 100 && client.Connected(); ++piece) {
        network.connection->addReceived(std::string(1000, '1'));
        client.getNetworkMessage();
    }
    EXPECT_FALSE(client.Connected());
}

} // namespace
