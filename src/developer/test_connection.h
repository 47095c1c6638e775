// TestConnection: tries the two ways in which the game speaks with servers, against a test server: a connection that stays,
// as a networked table has it, and one request with one answer. Nothing is scrambled.
// WebDownloader: fetches a page and a picture from the maker's web site.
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

    TcpConnectionRef table_; // also once it was closed: it is opened once
    TcpConnectionRef request_;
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
