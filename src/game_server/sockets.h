// Sockets: everything that the server's one thread listens to. Whoever owns a socket is called when something can be
// read or written; nobody ever waits.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

// A socket's number, closed with its owner.
class Socket {
public:
    Socket() = default;
    explicit Socket(int number) : number_(number) {}
    Socket(Socket &&other) noexcept : number_(std::exchange(other.number_, -1)) {}
    Socket &operator=(Socket &&other) noexcept {
        std::swap(number_, other.number_);
        return *this;
    }
    ~Socket();

    explicit operator bool() const { return number_ >= 0; }
    int number() const { return number_; }

    // Listens; port 0 takes a free one. Throws std::runtime_error with the port and the reason.
    static Socket listening(const std::string &address, int port);
    int port() const; // our own
    std::string ownAddress() const, peerAddress() const;
    Socket accept() const; // none is waiting: false

    enum class Flow { Some, NothingNow, Ended, Lost };
    Flow receive(std::string &to) const;
    Flow send(std::string &from) const; // takes off what went out
    // A device that is switched off or out of reach says no goodbye: after this time its connection is lost.
    void noticeSilence(int seconds) const;

private:
    int number_ = -1;
};

// Who has one address of the long kind has 2^64 of them: where people are counted, they are one.
std::string householdOf(const std::string &address);
bool isOwnAddress(const std::string &address); // this machine speaks to itself

class Sockets {
public:
    Sockets();
    ~Sockets();
    Sockets(const Sockets &) = delete;
    Sockets &operator=(const Sockets &) = delete;

    using Ready = std::function<void()>;
    void watch(int socket, Ready ready);        // while something can be read
    void watchForRoom(int socket, Ready ready); // until something can be written again
    void forget(int socket);
    void wait(int milliseconds); // calls whoever is ready
    std::size_t count() const { return watched_.size(); }

private:
    void add(int socket, std::uint32_t events, Ready ready);

    int poll_;
    std::unordered_map<int, Ready> watched_;
};
