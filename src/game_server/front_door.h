// FrontDoor: takes in connections, each with one request, and hands out the answers. What arrives while the disk is busy
// waits and is booked together.
#pragma once

#include "calls/scrambler.h"
#include "game_server/dispatcher.h"
#include "game_server/sockets.h"

#include <future>
#include <list>
#include <memory>

class FrontDoor {
public:
    FrontDoor(Sockets &sockets, Dispatcher &dispatcher, const Scrambler &scrambler, Random &random)
        : sockets_(sockets),
          dispatcher_(dispatcher),
          scrambler_(scrambler),
          random_(random) {}
    ~FrontDoor();

    void listen(Socket socket);
    // After each turn of the sockets: answers all whole requests.
    void answerArrived();
    // How long the next turn may wait, in milliseconds.
    int patience() const { return visitors_.empty() ? 1000 : stretching_ > 0 ? 5 : 250; }

private:
    struct Visitor {
        Socket socket;
        ScrambledText request;
        std::optional<Arrival> arrival;
        std::future<std::string> stretched; // while a password is being stretched
        std::string reply;
        std::int64_t since = 0;
        bool isOver = false;
    };

    void accept(const Socket &door);
    void read(Visitor &visitor);
    void readWhole(Visitor &visitor);
    void reply(Visitor &visitor, const std::string &answer);
    void write(Visitor &visitor);
    void end(Visitor &visitor);
    bool isReady(Visitor &visitor);
    void dismiss();

    Sockets &sockets_;
    Dispatcher &dispatcher_;
    const Scrambler &scrambler_;
    Random &random_;
    std::list<Socket> doors_;
    std::list<Visitor> visitors_;
    std::vector<Visitor *> waiting_; // with a whole request
    int stretching_ = 0;
};
