// A small game that shows the engine's widgets and windows without the mahjong game. It takes the same options as the game.
// With `--tv`, keys operate it.
#include "app/game.h"

#include <iostream>

int main(int count, char **words) {
    if (count == 2 && std::string_view(words[1]) == "--help") {
        std::cout << "specimen [OPTIONS]   shows every kind of window, box and widget without the mahjong game\n\n"
                     "The options are those of the game: see `korvane --help`.\n";
        return 0;
    }
    LaunchOptions launch;
    launch.scene = "Specimen_Logo";
    launch.storage = SPECIMEN_STORAGE;
    launch.options.title = "Specimen";
    launch.options.assets = {SPECIMEN_ASSETS};
    return playGame(launch, count, words);
}
