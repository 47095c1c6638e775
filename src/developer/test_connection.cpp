#include "developer/test_connection.h"

#include "engine/graphics/picture.h"
#include "engine/graphics/renderer.h"
#include "engine/scene/world.h"
#include "foundation/core/alt_debug.h"
#include "foundation/core/build_settings.h"

#include <cstdio>

SCENE_FIELDS(TestConnection, Timer, NetworkClient_IP, NetworkClient_Msg, NetClient_IP, NetClient_Msg)
SCENE_FIELDS(TestConnection, NetworkClient_Connect, NetworkClient_Disconnect, NetClient_Connect, NetClient_Disconnect)
SCENE_FIELDS(WebDownloader, text, WebPicture)

using AltDebug::Debug;

// This window tests two kinds of connections: one that stays open (NetworkClient), and one for a single request (NetClient).
void TestConnection::onCreate() {
    DeveloperWindow::onCreate();
    server = BuildSettings::current().text("server.test");
    NetworkClient_IP->setText(server + ":" + std::to_string(port1));
    NetClient_IP->setText(server + ":" + std::to_string(port2));
    NetworkClient_Connect->clicked = Callback(this, &TestConnection::NetworkClient_Connect_onClick);
    NetworkClient_Disconnect->clicked = Callback(this, &TestConnection::NetworkClient_Disconnect_onClick);
    NetClient_Connect->clicked = Callback(this, &TestConnection::NetClient_Connect_onClick);
    NetClient_Disconnect->clicked = Callback(this, &TestConnection::NetClient_Disconnect_onClick);
    // The arrow keys move between these two rows of buttons.
    SetUpButtonLink(FocusRows({ToList(NetworkClient_Connect, NetClient_Connect), ToList(NetworkClient_Disconnect, NetClient_Disconnect)}));
}

void TestConnection::onFrame() {
    std::array<char, 32> seconds{};
    std::snprintf(seconds.data(), seconds.size(), "%.2f", World::current().time().realNow);
    Timer->setText(seconds.data());
    if (const std::string chunk = openConnection_ ? openConnection_->receive() : std::string(); !chunk.empty())
        NetworkClient_Msg->setText(NetworkClient_Msg->text() + chunk + "\n");
}

// The first click connects, each later one sends a message.
void TestConnection::NetworkClient_Connect_onClick() {
    Debug::Log("NetworkClient_Connect_onClick");
    if (!openConnection_)
        openConnection_ = Network::current().connect({.host = server, .port = port1});
    if (openConnection_->state() == TcpConnection::State::Open)
        openConnection_->send("NetworkClient_Connect_onClick~");
}

void TestConnection::NetworkClient_Disconnect_onClick() {
    Debug::Log("NetworkClient_Disconnect_onClick");
    if (openConnection_)
        openConnection_->close();
}

void TestConnection::NetClient_Connect_onClick() {
    constexpr double kTimeout = 30;
    Debug::Log("NetClient_Connect_onClick");
    requestConnection_ = Network::current().connect({.host = server, .port = port2, .connectTimeout = kTimeout, .silenceTimeout = kTimeout});
    requestConnection_->send("NetClient_Connect_onClick");
    start(WaitForNetClient(requestConnection_));
}

void TestConnection::NetClient_Disconnect_onClick() {
    Debug::Log("NetClient_Disconnect_onClick");
    requestConnection_ = nullptr;
}

Task TestConnection::WaitForNetClient(TcpConnectionRef connection) {
    constexpr char kEnd = '\x04';
    std::string reply;
    while (reply.find(kEnd) == std::string::npos) {
        const TcpConnection::State state = connection->state();
        reply += connection->receive();
        if (state == TcpConnection::State::Closed || state == TcpConnection::State::Failed)
            break;
        co_await nextFrame();
    }
    NetClient_Msg->setText(reply.substr(0, reply.find(kEnd)));
}

// --- WebDownloader

void WebDownloader::onStart() {
    WebPicture->clicked = Callback([this] { start(GetTexture()); });
    start(GetText());
}

Task WebDownloader::GetText() {
    const WebCallRef call = Network::current().fetch({.address = BuildSettings::current().text("page.maker") + "/news/page.htm"});
    const auto done = [call] { return call->done(); };
    co_await until(done);
    Debug::Log(call->reply().error.empty() ? call->reply().body : call->reply().error);
}

// Downloads a picture from the publisher's web site. In spite of its name, the component `text` shows a picture.
Task WebDownloader::GetTexture() {
    const WebCallRef call = Network::current().fetch({.address = BuildSettings::current().text("page.maker") + "/news/picture.jpg"});
    const auto done = [call] { return call->done(); };
    co_await until(done);
    if (!call->reply().error.empty()) {
        Debug::Log(call->reply().error);
        co_return;
    }
    if (auto picture = Picture::decode(call->reply().body))
        text->setTexture(Renderer::current().createTexture(std::move(*picture)));
}
