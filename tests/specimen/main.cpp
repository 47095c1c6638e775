// The engine and the windows by themselves, as a small game: a logo, a door, and a room with a window for everything that
// a screen can be made of. Takes the game's own options; `--tv` for keys.
#include "app/game.h"

int main(int count, char **words) {
    LaunchOptions launch;
    launch.scene = "Specimen_Logo";
    launch.storage = SPECIMEN_STORAGE;
    launch.options.title = "Specimen";
    launch.options.assets = {SPECIMEN_ASSETS};
    return playGame(launch, count, words);
}
