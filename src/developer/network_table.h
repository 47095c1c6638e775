// NetworkTable: lets developers play a match at a table server on another machine. The current match continues until the connection is
// open. From then on, the table client exchanges messages with that server instead of the one in this program. Such a match always has the
// variant Korvane and normal speed, and is neither stored nor uploaded. If the connection is lost, a message says so, and the game returns
// to the menu.
#pragma once

#include "engine/scene/component.h"

#include <memory>
#include <string>

class NetworkClient;

class NetworkTable : public Component {
public:
    void startNetworkGame(const std::string &ip = {}, int port = 0); // without an address, the one in the settings is used
    void joinLobby();                                                // asks the lobby for the address of a table server and plays there

private:
    using ClientRef = std::shared_ptr<NetworkClient>;
    static Task WaitForConnection(ClientRef client, std::string ip, int port);
    Task playAtLobbyTable();
    Task playMatch(std::string ip, int port);
    static void startMatch(const ClientRef &client);
    static void showTableUnavailable();
    static void showConnectionLost();
};
