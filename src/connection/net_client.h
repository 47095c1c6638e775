// NetClient: one exchange with the game server: one connection, one request, one reply. Nothing on the main thread waits:
// whoever asked looks once a frame, or awaits it in a task.
#pragma once

#include "calls/scrambler.h"
#include "engine/platform/network.h"
#include "engine/scene/task.h"

#include <memory>
#include <string>

class NetClient {
public:
    enum class NetClientStatus { None, ConnectionError, SendError, Complete };
    static constexpr std::size_t kLongestReply = 4 << 20;

    // The text is scrambled on the way out and read on the way in.
    void Send(const std::string &address, int port, std::string_view text, double timeout, const Scrambler &scrambler);
    // Once a frame.
    NetClientStatus Status();
    const std::string &Error() const { return error_; }
    const std::string &Message() const { return message_; }
    void Reset();

private:
    NetClientStatus end(NetClientStatus status, std::string error);

    TcpConnectionRef connection_;
    const Scrambler *scrambler_ = nullptr;
    NetClientStatus status_ = NetClientStatus::None;
    std::string received_, message_, error_;
    bool wasOpen_ = false;
};
