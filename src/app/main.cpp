// The game. It starts with the logo; with a variant, a mode or a seed, it opens a table directly. --help lists the options.
#include "app/game.h"

int main(int argumentCount, char **arguments) {
    return playGame({}, argumentCount, arguments);
}
