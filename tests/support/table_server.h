// TableServer: plays the part of another machine that runs a networked table. It is both the lobby, which tells the game the
// table's address, and the table itself, which uses the real rules engine. It only works while the test calls update(), between
// two frames of the game.
#pragma once

#include "game_server/sockets.h"
#include "table/engine/server.h"

class TableServer {
public:
    TableServer() : engine(rule_, context_), listener_(Socket::listening("127.0.0.1", 0)) {
        context_.seedRandom(1);
        engine.initGame(MJ_TYPE::Korvane, 0, false);
    }
    int port() const { return listener_.port(); }

    // Accepts a new connection, answers the messages that have arrived (each ends in "~"), runs the rules engine, and sends a small
    // piece of the replies: a slow network splits messages like this.
    void update() {
        if (Socket newConnection = listener_.accept()) {
            connection_ = std::move(newConnection);
            received_.clear();
            unsent_.clear();
        }
        if (!connection_)
            return;
        if (connection_.receive(received_) == Socket::Status::Closed)
            return disconnect();
        for (std::size_t end; (end = received_.find('~')) != received_.npos; received_.erase(0, end + 1))
            answer(received_.substr(0, end));
        engine.Update();
        for (const std::string &message : std::exchange(engine.boardcastBufferList, {}))
            send(message);
        std::string piece = unsent_.substr(0, static_cast<std::size_t>(context_.random().range(1, 60)));
        unsent_.erase(0, piece.size());
        while (!piece.empty() && connection_.send(piece) == Socket::Status::Transferred) {
        }
    }
    void send(const std::string &message) {
        unsent_ += message + "~";
        if (sendsInvalidMessages)
            unsent_ += kInvalidMessages[invalidMessageCount_++ % std::size(kInvalidMessages)];
    }
    void disconnect() { connection_ = Socket(); }
    bool isConnected() const { return static_cast<bool>(connection_); }

    bool sendsInvalidMessages = false; // after each valid one

private:
    // Messages that are damaged, or that no table would send at this moment.
    static constexpr const char *kInvalidMessages[] = {"~~", "\x01\xff~", "2::~", "2::0#999999~", "3::9#9#9~", "4::3#-7#1#1~", "5::-9#0#77#~", "5::0#0#0#~",
                                                       "1::1#2#3#~", "6::~", "7::~", "8::9#1@~", "9::$@~", "12::1#2~", "13::127.0.0.1#1~", "14::~", "99999999999::~"};

    void answer(const std::string &message) {
        if (message == "join") // to the lobby
            unsent_ += messageText(networkHeader::TABLE, "127.0.0.1#" + std::to_string(port())) + "~";
        else if (const std::string reply = engine.parseRequest(message); !reply.empty())
            send(reply);
    }

    Rule rule_{MJ_TYPE::Korvane};
    struct : TableContext {
        int wallSeed(int) override { return ++seed; }
        int seed = 100;
    } context_;

public:
    Server engine; // initialised after what it refers to

private:
    Socket listener_, connection_;
    std::string received_, unsent_;
    std::size_t invalidMessageCount_ = 0;
};
