#include "social/friend_room_connection.h"

#include "data/store/friend_room_common.h"
#include "foundation/core/build_settings.h"
#include "social/ui_friend_online_room.h"

SCENE_CLASS(FriendRoom_Connection)

CachedInstance<FriendRoom_Connection> FriendRoom_Connection::Share;

void FriendRoom_Connection::ConnectToServer(int port) {
    constexpr double kPatience = 10;
    if (Have_Connect() || (clientSocket && clientSocket->state() == TcpConnection::State::Connecting))
        return;
    clientSocket = Network::current().connect({.host = BuildSettings::current().text("lobby.friends"), .port = port, .connectTimeout = kPatience});
    start(introduce(clientSocket));
}

Task FriendRoom_Connection::introduce(TcpConnectionRef connection) {
    constexpr double kPause = 2;
    const auto decided = [connection] { return connection->state() != TcpConnection::State::Connecting; };
    co_await until(decided);
    co_await seconds(kPause);
    if (connection != clientSocket) // the player has left meanwhile
        co_return;
    Send_Connection_Message(FR_Con_Fuc::stid, std::to_string(FriendRoom_CommonVaiable::localplayer_position));
    Send_Connection_Message(FR_Con_Fuc::upst);
}

void FriendRoom_Connection::Send_Connection_Message(FR_Con_Fuc code, const std::string &payload) {
    if (Have_Connect())
        clientSocket->send(LobbyMessage{code, payload}.text());
}

void FriendRoom_Connection::CloseConnection() {
    if (clientSocket)
        clientSocket->close();
    clientSocket = nullptr;
    arrived_.clear();
}

void FriendRoom_Connection::message_manager() {
    if (clientSocket)
        for (LobbyMessage &message : LobbyMessage::parse(clientSocket->receive()))
            arrived_.push_back(std::move(message));
    if (arrived_.empty())
        return;
    const LobbyMessage oldest = std::move(arrived_.front());
    arrived_.pop_front();
    if (UI_Friend_Online_Room *room = UI_Friend_Online_Room::Share)
        room->hear(oldest);
}
