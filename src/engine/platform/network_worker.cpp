#include "engine/platform/network_worker.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <sys/socket.h>

namespace {

using Time = std::chrono::steady_clock;

long milliseconds(double seconds) {
    return std::max(1L, static_cast<long>(seconds * 1000));
}

} // namespace

class Transfer {
public:
    Transfer() : handle_(curl_easy_init()) {
        set(CURLOPT_PRIVATE, static_cast<void *>(this));
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L); // a name that is still looked up holds up nobody's end
        set(CURLOPT_ERRORBUFFER, static_cast<char *>(error_));
    }
    virtual ~Transfer() { curl_easy_cleanup(handle_); }
    Transfer(const Transfer &) = delete;
    Transfer &operator=(const Transfer &) = delete;

    CURL *handle() const { return handle_; }
    virtual void finished(CURLcode code) = 0;
    virtual bool serve() = 0;                          // false: it is over
    virtual void waitFor(std::vector<curl_waitfd> &) const {} // what the library does not watch itself
    virtual bool isLeaving() const { return false; }   // it is closed, and ends by itself soon
    virtual void stop() = 0;                           // the network ends

protected:
    template <class Value>
    void set(CURLoption option, Value value) {
        curl_easy_setopt(handle_, option, value);
    }
    std::string reason(CURLcode code) const { return error_[0] ? error_ : curl_easy_strerror(code); }

private:
    CURL *handle_;
    char error_[CURL_ERROR_SIZE] = "";
};

namespace {

class WebTransfer : public Transfer {
public:
    WebTransfer(const WebCallRef &call, WebRequest request) : call_(call), request_(std::move(request)) {
        set(CURLOPT_URL, request_.address.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 5L);
        set(CURLOPT_ACCEPT_ENCODING, "");
        set(CURLOPT_TIMEOUT_MS, milliseconds(request_.timeout));
        set(CURLOPT_WRITEFUNCTION, &WebTransfer::write);
        set(CURLOPT_WRITEDATA, static_cast<void *>(this));
        if (request_.body) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request_.body->size()));
            set(CURLOPT_POSTFIELDS, request_.body->c_str());
        }
        for (const auto &[name, value] : request_.headers)
            if ((name + value).find_first_of("\r\n") == std::string::npos) // a line break would begin another header
                headers_ = curl_slist_append(headers_, (name + ": " + value).c_str());
        set(CURLOPT_HTTPHEADER, headers_);
    }
    ~WebTransfer() override { curl_slist_free_all(headers_); }

    void finished(CURLcode code) override {
        long status = 0;
        curl_easy_getinfo(handle(), CURLINFO_RESPONSE_CODE, &status);
        reply_.status = static_cast<int>(status);
        if (tooLong_)
            reply_.error = "the reply is too long";
        else if (code != CURLE_OK)
            reply_.error = reason(code);
        else if (status >= 400)
            reply_.error = "the server answered " + std::to_string(status);
        finish();
    }
    bool serve() override { return !call_.expired() && !finished_; }
    void stop() override {
        reply_.error = "the program ends";
        finish();
    }

private:
    static std::size_t write(const char *bytes, std::size_t, std::size_t count, void *self) {
        auto &own = *static_cast<WebTransfer *>(self);
        own.tooLong_ = own.reply_.body.size() + count > own.request_.limit;
        if (own.tooLong_)
            return 0;
        own.reply_.body.append(bytes, count);
        return count;
    }
    void finish() {
        finished_ = true;
        if (const WebCallRef call = call_.lock())
            call->finish(std::move(reply_));
    }

    std::weak_ptr<WebCall> call_;
    WebRequest request_;
    WebReply reply_;
    curl_slist *headers_ = nullptr;
    bool tooLong_ = false, finished_ = false;
};

class TcpTransfer : public Transfer {
public:
    TcpTransfer(TcpConnectionRef connection, const TcpTarget &target)
        : connection_(std::move(connection)), silence_(target.silenceTimeout), limit_(target.limit) {
        const bool numbers = target.host.find(':') != std::string::npos; // an IPv6 address
        const std::string host = numbers ? "[" + target.host + "]" : target.host;
        set(CURLOPT_URL, ("http://" + host + ":" + std::to_string(target.port)).c_str());
        set(CURLOPT_PROXY, "");
        set(CURLOPT_CONNECT_ONLY, 1L);
        set(CURLOPT_CONNECTTIMEOUT_MS, milliseconds(target.connectTimeout));
    }

    void finished(CURLcode code) override {
        if (code != CURLE_OK)
            return stop(reason(code));
        open_ = true;
        lastByte_ = Time::now();
        connection_->opened();
    }

    bool serve() override {
        const bool closing = isLeaving(); // asked first: all that was sent before the close is there now
        toSend_ += connection_->takeSent();
        if (open_ && !over_) {
            receiveAll();
            sendAll();
        }
        if (over_ || (closing && !saysGoodbye()))
            return false;
        if (open_ && !closing && silence_ > 0 && sinceLastByte() > silence_)
            stop("nothing came for too long");
        return !over_;
    }

    bool isLeaving() const override { return connection_->state() == TcpConnection::State::Closed; }

    void waitFor(std::vector<curl_waitfd> &list) const override {
        const int events = (otherSideEnded_ ? 0 : CURL_WAIT_POLLIN) | (toSend_.empty() ? 0 : CURL_WAIT_POLLOUT);
        if (const curl_socket_t own = socket(); own != CURL_SOCKET_BAD && events != 0)
            list.push_back({own, static_cast<short>(events), 0});
    }

    void stop() override { stop("the program ends"); }

private:
    curl_socket_t socket() const {
        curl_socket_t own = CURL_SOCKET_BAD;
        return open_ && curl_easy_getinfo(handle(), CURLINFO_ACTIVESOCKET, &own) == CURLE_OK ? own : CURL_SOCKET_BAD;
    }
    double sinceLastByte() const { return std::chrono::duration<double>(Time::now() - lastByte_).count(); }

    void stop(std::string_view why) {
        over_ = true;
        connection_->ended(why);
    }

    // The last bytes go out, however slowly the other side takes them; then it is told the end and may end, too. Closing
    // earlier, with something unread, would take back what it has not read yet. False: all is done.
    bool saysGoodbye() {
        constexpr double kLongestSilence = 30, kLongestGoodbye = 5;
        if (!toSend_.empty())
            return !open_ || sinceLastByte() < kLongestSilence;
        if (!open_ || otherSideEnded_)
            return false;
        if (!saidEnd_)
            ::shutdown(socket(), SHUT_WR);
        saidEnd_ = true;
        return sinceLastByte() < kLongestGoodbye;
    }

    void sendAll() {
        while (!toSend_.empty() && !over_) {
            std::size_t sent = 0;
            const CURLcode code = curl_easy_send(handle(), toSend_.data(), toSend_.size(), &sent);
            if (code == CURLE_AGAIN)
                break;
            if (code != CURLE_OK) {
                const std::string why = reason(code);
                receiveAll(); // the other side's last words may say more
                return stop(why);
            }
            toSend_.erase(0, sent);
            lastByte_ = Time::now();
        }
    }

    void receiveAll() {
        char buffer[16384];
        while (!otherSideEnded_ && !over_) {
            std::size_t count = 0;
            const CURLcode code = curl_easy_recv(handle(), buffer, sizeof(buffer), &count);
            if (code == CURLE_AGAIN)
                return;
            if (code != CURLE_OK)
                return stop(reason(code));
            otherSideEnded_ = count == 0;
            if (otherSideEnded_)
                return connection_->ended("");
            if (isLeaving())
                continue; // nobody reads it
            connection_->arrived({buffer, count});
            lastByte_ = Time::now();
            if (connection_->unread() > limit_)
                stop("too much came at once");
        }
    }

    TcpConnectionRef connection_;
    std::string toSend_;
    double silence_;
    std::size_t limit_;
    Time::time_point lastByte_;
    bool open_ = false, over_ = false, otherSideEnded_ = false, saidEnd_ = false;
};

bool isHost(const std::string &host) {
    return !host.empty() && host.find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.-_:") == host.npos;
}

} // namespace

NetworkWorker::NetworkWorker() {
    static const CURLcode prepared = curl_global_init(CURL_GLOBAL_DEFAULT);
    static_cast<void>(prepared);
    transfers_.reset(curl_multi_init(), curl_multi_cleanup);
    thread_ = std::thread([this] { run(); });
}

NetworkWorker::~NetworkWorker() {
    {
        const std::lock_guard lock(mutex_);
        stopping_ = true;
    }
    curl_multi_wakeup(transfers_.get());
    thread_.join();
}

void NetworkWorker::add(std::unique_ptr<Transfer> transfer) {
    {
        const std::lock_guard lock(mutex_);
        new_.push_back(std::move(transfer));
    }
    curl_multi_wakeup(transfers_.get());
}

WebCallRef NetworkWorker::fetch(WebRequest request) {
    auto call = std::make_shared<WebCall>();
    add(std::make_unique<WebTransfer>(call, std::move(request)));
    return call;
}

TcpConnectionRef NetworkWorker::connect(TcpTarget target) {
    auto connection = std::make_shared<TcpConnection>([list = transfers_] { curl_multi_wakeup(list.get()); });
    if (isHost(target.host) && target.port > 0 && target.port < 65536)
        add(std::make_unique<TcpTransfer>(connection, target));
    else
        connection->ended("no such address");
    // The worker has it until its last byte is out, whoever asked has it until the last reference is gone.
    return TcpConnectionRef(connection.get(), [connection](TcpConnection *own) { own->close(); });
}

void NetworkWorker::run() {
    while (takeNew()) {
        serveAll();
        wait();
    }
    serveAll();
    const auto isLeaving = [](const auto &transfer) { return transfer->isLeaving(); };
    const auto end = Time::now() + std::chrono::seconds(1);
    while (Time::now() < end && std::any_of(running_.begin(), running_.end(), isLeaving)) {
        wait();
        serveAll();
    }
    for (const auto &transfer : running_) {
        transfer->stop();
        curl_multi_remove_handle(transfers_.get(), transfer->handle());
    }
    running_.clear();
}

bool NetworkWorker::takeNew() {
    const std::lock_guard lock(mutex_);
    for (auto &transfer : new_) {
        curl_multi_add_handle(transfers_.get(), transfer->handle());
        running_.push_back(std::move(transfer));
    }
    new_.clear();
    return !stopping_;
}

void NetworkWorker::reportFinished() {
    int left = 0;
    while (const CURLMsg *message = curl_multi_info_read(transfers_.get(), &left)) {
        Transfer *transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        if (message->msg == CURLMSG_DONE && transfer)
            transfer->finished(message->data.result);
    }
}

void NetworkWorker::serveAll() {
    int active = 0;
    curl_multi_perform(transfers_.get(), &active);
    reportFinished();
    std::erase_if(running_, [this](const std::unique_ptr<Transfer> &transfer) {
        if (transfer->serve())
            return false;
        curl_multi_remove_handle(transfers_.get(), transfer->handle());
        return true;
    });
}

void NetworkWorker::wait() {
    std::vector<curl_waitfd> sockets;
    for (const auto &transfer : running_)
        transfer->waitFor(sockets);
    // Time-outs of silent connections are looked at now and then; without any there is nothing to look at.
    const int most = running_.empty() ? 60000 : 250;
    curl_multi_poll(transfers_.get(), sockets.data(), static_cast<unsigned>(sockets.size()), most, nullptr);
}
