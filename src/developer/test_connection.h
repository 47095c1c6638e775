// TestConnection: tests the two ways in which the game communicates with servers: a connection that stays open, as a networked table uses
// it, and a connection for a single request and its reply. Both go to a test server and are not encrypted.
// WebDownloader: fetches a page and a picture from the publisher's web site.
#pragma once

#include "developer/developer_window.h"
#include "engine/platform/network.h"
#include "engine/widgets/label.h"
#include "engine/widgets/sprite.h"

class TestConnection : public DeveloperWindow {
public:
    static constexpr int port1 = 9000, port2 = 9001;
    std::string server; // from the settings
    Ref<Label> Timer, NetworkClient_IP, NetworkClient_Msg, NetClient_IP, NetClient_Msg;
    Ref<Button> NetworkClient_Connect, NetworkClient_Disconnect, NetClient_Connect, NetClient_Disconnect;

    void onCreate() override;
    void onFrame() override;

private:
    void NetworkClient_Connect_onClick();
    void NetworkClient_Disconnect_onClick();
    void NetClient_Connect_onClick();
    void NetClient_Disconnect_onClick();
    Task WaitForNetClient(TcpConnectionRef connection);

    TcpConnectionRef openConnection_; // is created once and kept after it has been closed
    TcpConnectionRef requestConnection_;
};

class WebDownloader : public Component {
public:
    Ref<TextureWidget> text; // shows the picture
    Ref<Button> WebPicture;

    void onStart() override;

private:
    Task GetText();
    Task GetTexture();
};
