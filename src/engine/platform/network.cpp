#include "engine/platform/network.h"

#include "engine/platform/network_worker.h"

#include <utility>

bool WebCall::done() const {
    const std::lock_guard lock(mutex_);
    return done_;
}

void WebCall::finish(WebReply reply) {
    const std::lock_guard lock(mutex_);
    if (!done_)
        reply_ = std::move(reply);
    done_ = true;
}

std::string formBody(const std::vector<std::pair<std::string, std::string>> &fields) {
    std::string body;
    const auto add = [&body](std::string_view text) {
        static constexpr std::string_view kPlain = "-._~", kDigits = "0123456789ABCDEF";
        for (const char c : text) {
            const auto byte = static_cast<unsigned char>(c);
            const bool letter = (byte | 32) >= 'a' && (byte | 32) <= 'z';
            if (letter || (byte >= '0' && byte <= '9') || kPlain.find(c) != kPlain.npos)
                body += c;
            else
                body.append({'%', kDigits[byte >> 4], kDigits[byte & 15]});
        }
    };
    for (const auto &[name, value] : fields) {
        if (!body.empty())
            body += '&';
        add(name);
        body += '=';
        add(value);
    }
    return body;
}

TcpConnection::State TcpConnection::state() const {
    const std::lock_guard lock(mutex_);
    return state_;
}

std::string TcpConnection::error() const {
    const std::lock_guard lock(mutex_);
    return error_;
}

bool TcpConnection::send(std::string_view bytes) {
    {
        const std::lock_guard lock(mutex_);
        if (isOver())
            return false;
        toSend_ += bytes;
    }
    if (wake_)
        wake_();
    return true;
}

std::string TcpConnection::receive() {
    const std::lock_guard lock(mutex_);
    return std::exchange(received_, {});
}

void TcpConnection::close() {
    ended({});
    if (wake_)
        wake_();
}

void TcpConnection::opened() {
    const std::lock_guard lock(mutex_);
    if (!isOver())
        state_ = State::Open;
}

void TcpConnection::arrived(std::string_view bytes) {
    const std::lock_guard lock(mutex_);
    received_ += bytes;
}

void TcpConnection::ended(std::string_view error) {
    const std::lock_guard lock(mutex_);
    if (isOver())
        return;
    state_ = error.empty() ? State::Closed : State::Failed;
    error_ = error;
}

std::string TcpConnection::takeSent() {
    const std::lock_guard lock(mutex_);
    return std::exchange(toSend_, {});
}

std::size_t TcpConnection::unread() const {
    const std::lock_guard lock(mutex_);
    return received_.size();
}

Network::Network() = default;
Network::~Network() = default;

NetworkWorker &Network::worker() {
    if (!worker_)
        worker_ = std::make_unique<NetworkWorker>();
    return *worker_;
}

WebCallRef Network::fetch(WebRequest request) {
    return worker().fetch(std::move(request));
}

TcpConnectionRef Network::connect(TcpTarget target) {
    return worker().connect(std::move(target));
}
