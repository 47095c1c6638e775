// GameServer: the whole server in one object: its data, its content, its doors and the thread that serves them.
#pragma once

#include "data/records/data_context.h"
#include "foundation/core/names.h"
#include "game_server/dispatcher.h"
#include "game_server/front_door.h"
#include "game_server/places.h"
#include "game_server/rooms.h"
#include "game_server/tries.h"

#include <csignal>
#include <memory>
#include <string>

struct ServerOptions {
    std::string data;    // the folder of its database
    std::string content; // the game's assets
    std::string address = "127.0.0.1";
    std::optional<int> port; // every call arrives there; 0 takes a free one
    bool isForDevelopers = false;
    bool servesOwnDevice = false; // the game beside it, and nobody else
};

// Opens the database in the folder. One that is damaged is moved aside and a new one begins, or it throws with the reason:
// a server for others must not begin with empty books.
std::unique_ptr<Database> openDatabase(const std::string &folder, bool mayBeginAnew);

class GameServer {
public:
    GameServer(const ServerOptions &options, const BuildSettings &settings);

    int port() const { return rooms_.firstPort(); }
    void turn(); // waits a moment at most, and answers whoever has asked
    // Also ends when nothing comes from `input` any more.
    void run(const volatile std::sig_atomic_t &ends, int input = -1);
    Dispatcher &dispatcher() { return dispatcher_; }

private:
    // Rules that ask for the configuration get the server's own.
    class Rules : public DataContext {
    public:
        explicit Rules(const Content &content) : content_(content), before_(setCurrent(this)) {}
        ~Rules() override { setCurrent(before_); }
        const Config_Game &gameConfig() const override { return content_.game; }

    private:
        const Content &content_;
        DataContext *before_;
    };

    Sockets sockets_;
    IllegalNameFilter names_; // codes of the content may not hold them, either
    Content content_;
    ComputerNames computerNames_;
    Rules rules_{content_};
    std::unique_ptr<Database> database_;
    std::vector<Socket> doors_; // until the front door has them
    SeededRandom random_ = SeededRandom::fromDevice();
    Tries tries_;
    Places places_;
    Rooms rooms_;
    Dispatcher dispatcher_;
    Scrambler scrambler_;
    FrontDoor frontDoor_;
};
