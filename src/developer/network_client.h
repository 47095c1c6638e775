// NetworkClient: the connection to a table server on another machine, or to a lobby, which sends the address of one. Both use the protocol of
// the table's messages, with a "~" after each message. No function blocks.
#pragma once

#include "engine/platform/network.h"
#include "table/engine/client.h"

class NetworkClient : public TableLink {
public:
    // Without an address, connects to the lobby in the settings. Does nothing while there is a connection.
    void connect(const std::string &ip, int port);
    bool TryingToConnect() const { return tcpclient && tcpclient->state() == TcpConnection::State::Connecting; }
    bool Connected() const; // also true after the connection has ended, until everything received has been read
    void close() { tcpclient = nullptr; }

    void send(std::string_view message) override; // without a connection, the message is lost
    void sendJoinLobby() { send("join"); }
    std::string getNetworkMessage() override; // returns the complete messages that have arrived, or ""

private:
    TcpConnectionRef tcpclient;
    std::string incompleteMessage_; // a message whose end has not arrived yet
};
