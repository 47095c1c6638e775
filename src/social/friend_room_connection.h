// FriendRoom_Connection: the line to the lobby of the friend room that the player is in. What one seat says, all hear, the
// sender too; a message is handled by the room's window, one in a frame. Nothing here stops the picture: who connects
// tells the seat two seconds later, and then that the room has changed, so that the others see who has come.
#pragma once

#include "calls/lobby_message.h"
#include "engine/platform/network.h"
#include "engine/scene/scene_class.h"
#include "engine/scene/shared_instance.h"

#include <deque>

class FriendRoom_Connection : public Component {
public:
    static CachedInstance<FriendRoom_Connection> Share;

    bool Have_Connect() const { return clientSocket && clientSocket->state() == TcpConnection::State::Open; }
    void ConnectToServer(int port); // unless it is connected, or about to be
    // Lost without a connection.
    void Send_Connection_Message(FR_Con_Fuc code, const std::string &payload = {});
    void CloseConnection(); // what was sent before still goes out

    void onCreate() override { Share.setInstance(*this); }
    void onFrame() override { message_manager(); }
    void onDestroy() override { CloseConnection(); }

private:
    Task introduce(TcpConnectionRef connection);
    void message_manager();

    TcpConnectionRef clientSocket;
    std::deque<LobbyMessage> arrived_;
};
