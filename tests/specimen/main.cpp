// A small game that shows the engine's widgets and windows without the mahjong game. It takes the same options as the game.
// With `--tv`, keys operate it.
#include "app/game.h"

int main(int count, char **words) {
    LaunchOptions launch;
    launch.scene = "Specimen_Logo";
    launch.storage = SPECIMEN_STORAGE;
    launch.options.title = "Specimen";
    launch.options.assets = {SPECIMEN_ASSETS};
    return playGame(launch, count, words);
}
