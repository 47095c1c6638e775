// FriendRoom_Connection: the connection to the lobby of the player's friend room. The lobby passes each message on to everyone in the
// room, including the sender. UI_Friend_Online_Room handles the messages that arrive, one per frame.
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
    void ConnectToServer(int port);                                                 // does nothing if there is a connection or an attempt to connect
    void Send_Connection_Message(FR_Con_Fuc code, const std::string &payload = {}); // does nothing without a connection
    void CloseConnection();                                                         // messages that were sent before are still delivered

    void onCreate() override { Share.setInstance(*this); }
    void onFrame() override { message_manager(); }
    void onDestroy() override { CloseConnection(); }

private:
    // Sends the number of the player's seat shortly after connecting, and asks the others to fetch the room again, so that they see who has
    // joined.
    Task sendSeatWhenConnected(TcpConnectionRef connection);
    void message_manager();

    TcpConnectionRef clientSocket;
    std::deque<LobbyMessage> receivedMessages_;
};
