// Game: the whole game as one object, with its settings, storage, engine and scenes. Tests create it without a window.
#pragma once

#include "app/launch_options.h"
#include "base/folder_lock.h"
#include "connection/local_server.h"
#include "engine/game_loop.h"
#include "foundation/core/build_settings.h"
#include "foundation/core/names.h"
#include "table/record/battle_data.h"

#include <string>

class Playing;

class Game {
public:
    explicit Game(const LaunchOptions &launch);
    ~Game();
    bool isReady() const { return loop_.isReady(); }
    void run() { loop_.run(); }
    GameLoop &loop() { return loop_; }

private:
    GameOptions options() const;
    void openFirstScene();
    void chooseServer(const std::string &storageFolder);
    void loadSettings() const;
    void startMatch(Playing &table);
    bool loadInterruptedMatch();

    LaunchOptions launch_;
    BuildSettings settings_;
    FolderLock storageLock_;
    GameServerAddress serverAddress_;
    LocalServer localServer_;
    BattleData battle_;
    GameLoop loop_;
    IllegalNameFilter forbiddenWords_; // for all texts that players type
};

// The main function of a program: applies the command line to `launch` and runs the game until the player leaves it.
int playGame(LaunchOptions launch, int argumentCount, char **arguments);
