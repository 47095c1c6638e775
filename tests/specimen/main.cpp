// The engine and the windows by themselves, as a small game: a logo, a door, and a room with a window for everything that
// a screen can be made of. Takes the game's own options; `--tv` for keys.
#include "app/game.h"

int main(int count, char **words) {
    GameChoice choice;
    choice.scene = "Specimen_Logo";
    choice.storage = SPECIMEN_STORAGE;
    choice.options.title = "Specimen";
    choice.options.assets = {SPECIMEN_ASSETS};
    return playGame(choice, count, words);
}
