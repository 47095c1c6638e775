// NetworkClient: the line to a table that another machine keeps, or to the lobby that names one. Both speak the table's
// protocol, each message followed by "~"; what the network has cut is put together again. Nobody waits in a call.
#pragma once

#include "engine/platform/network.h"
#include "table/engine/client.h"

class NetworkClient : public TableLink {
public:
    void connect(const std::string &ip, int port); // no address: the lobby of the settings; nothing while it is connected
    bool TryingToConnect() const { return tcpclient && tcpclient->state() == TcpConnection::State::Connecting; }
    bool Connected() const; // until the last text has been taken, too
    void close() { tcpclient = nullptr; }

    void send(std::string_view message) override; // lost without a connection
    void sendJoinLobby() { send("join"); }
    std::string getNetworkMessage() override;

private:
    TcpConnectionRef tcpclient;
    std::string begun_; // the message whose end has not come yet
};
