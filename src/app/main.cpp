// The program: begins at the logo. With a variant, a mode or a seed it opens the table at once; --help tells all options.
#include "app/game.h"

int main(int count, char **words) {
    return playGame({}, count, words);
}
