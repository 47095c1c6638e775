// FrontDoor: takes in connections, each with one request, and hands out the answers. What arrives while the disk is busy
// waits and is booked together. All households take turns, so that a thousand requests from one delay only its own, and long
// texts wait for short ones. Calls with a chosen password wait aside, a few at a time. When there is no place for a call, the
// server closes its connection, and the game offers to try again.
#pragma once

#include "calls/scrambler.h"
#include "game_server/dispatcher.h"
#include "game_server/sockets.h"
#include "game_server/stretcher.h"

#include <list>

class FrontDoor {
public:
    FrontDoor(Sockets &sockets, Dispatcher &dispatcher, const Scrambler &scrambler, Random &random)
        : sockets_(sockets),
          dispatcher_(dispatcher),
          scrambler_(scrambler),
          random_(random),
          stretcher_(dispatcher.salt()) {}
    ~FrontDoor();

    void listen(Socket socket);
    // After each turn of the sockets: answers whole requests, for a short time.
    void answerArrived();
    int patience() const; // how long the next turn may wait, in milliseconds

private:
    struct Visitor {
        Socket socket;
        ScrambledText request;
        std::optional<Arrival> arrival;
        bool looksWhole = false;            // and waits to be read
        int misread = 0;                    // times that it looked whole and was not
        std::string household;              // where it comes from
        std::future<std::string> stretched; // while a password is being stretched
        std::string reply;
        int turn = 0; // how many of the household are before this one
        std::int64_t since = 0;
        bool isOver = false;

        bool keepsUsWaiting() const { return !isOver && (!arrival || !reply.empty()); }
    };

    void accept(const Socket &door);
    void dismissSilent(const std::string &household);
    void read(Visitor &visitor);
    void readWhole();
    void readWhole(Visitor &visitor);
    bool hasPlace(const Visitor &visitor) const;
    void reply(Visitor &visitor, const std::string &answer);
    void write(Visitor &visitor);
    void end(Visitor &visitor);
    bool isStretching(Visitor &visitor, ChosenPassword password);
    void takeStretched();
    void takeTurns();
    void dismiss();

    Sockets &sockets_;
    Dispatcher &dispatcher_;
    const Scrambler &scrambler_;
    Random &random_;
    std::list<Socket> doors_;
    std::list<Visitor> visitors_;
    std::vector<Visitor *> unread_;
    int longPieces_ = 0;                          // of long texts, taken in since the last turn
    std::vector<Visitor *> waiting_, stretching_; // with a whole request
    Stretcher stretcher_;
};
