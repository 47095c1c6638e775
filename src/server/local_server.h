// LocalServer: the game server that the game starts for itself, so that one can play without the net. It is a program of
// its own, ends when this object goes or the game dies, and keeps its books in the player's folder. Nobody waits for it to
// start: the line to it is ready once it has told its port.
#pragma once

#include "server/game_server_line.h"

#include <sys/types.h>

#include <string>

class LocalServer {
public:
    LocalServer() = default;
    LocalServer(const LocalServer &) = delete;
    LocalServer &operator=(const LocalServer &) = delete;
    ~LocalServer();

    // False: there is no such program; requests then fail as without a net.
    bool start(const std::string &program, const std::string &data, const std::string &settings, bool forDevelopers, GameServerLine &line);

private:
    bool hasToldPort(GameServerLine &line);

    pid_t process_ = -1;
    int toIt_ = -1, fromIt_ = -1; // it ends when the first one closes
    std::string told_;
    bool isOver_ = false;
};
