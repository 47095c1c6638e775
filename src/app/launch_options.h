// LaunchOptions: how the game starts. A program sets the defaults, and the player changes them on the command line.
#pragma once

#include "calls/host_and_port.h"
#include "engine/game_loop.h"
#include "rules/tile.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct LaunchOptions {
    enum class Mode { Free, Match, Quick, Tutorial }; // Match: against the clock
    MJ_TYPE variant = MJ_TYPE::Korvane;
    bool isVariantGiven = false, isModeGiven = false; // on the command line
    Mode mode = Mode::Free;
    int seed = -1; // decides how the tiles are shuffled; -1 for a random one
    int level = 20; // the human's level, which the strength of the computer players depends on; only used without an account
    bool tv = false;
    bool developer = false; // shows the developer panel at the table, in builds that have one
    std::string settings, storage, language; // empty for the defaults
    std::string help; // the help text, if the player asked for it
    std::optional<HostAndPort> server;
    bool startsLocalServer = false; // if `server` is not set
    std::string scene = "Playing"; // the first scene; if empty, only the scene that all others share is loaded
    GameOptions options; // its asset folders are added to those of the game

    bool opensTable() const { return scene == "Playing"; }
    // Whether the player can get to the login scene. From a table that was opened directly, only a quick match leads there.
    bool canSignIn() const { return !opensTable() || mode == Mode::Quick; }
    bool needsAccount() const { return scene.starts_with("Scene_"); } // the logo, login and menu scenes

    // Applies the arguments of a command line. Returns an error message, or an empty text.
    std::string parse(const std::vector<std::string_view> &arguments);
    // Starts with the logo unless the command line says what to play. Also decides whether the game needs a local server.
    void chooseFirstScene();
    // Returns the reason why the game cannot start, such as a missing file, or an empty text.
    std::string startupError() const;

    std::string settingsFile() const;
    std::vector<std::string> assetFolders() const;
    // Returns the folder for the player's files. It is empty if the system does not provide one.
    std::string storageFolder() const;
};
