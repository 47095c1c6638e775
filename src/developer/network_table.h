// NetworkTable: a match at a table that another machine keeps; the developers' panel leads there. The table that is shown
// plays on until the new one is reached. From then on the mirror speaks with that machine instead of the engine at hand,
// in the house variant and at a fixed speed. Nothing of such a match is stored or uploaded. When the line breaks, the
// player is told and goes back to the menu.
#pragma once

#include "engine/scene/component.h"

#include <memory>
#include <string>

class NetworkClient;

class NetworkTable : public Component {
public:
    void startNetworkGame(const std::string &ip = {}, int port = 0); // no address: that of the settings
    void joinLobby(); // which names the table

private:
    using Line = std::shared_ptr<NetworkClient>;
    static Task WaitForConnection(Line line, std::string ip, int port);
    Task askLobby();
    Task play(std::string ip, int port);
    static void sitDown(const Line &line);
    static void tellAway();
    static void tellLost();
};
