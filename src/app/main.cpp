// The program: begins at the logo. With a variant, a mode or a seed it opens the table at once.
//
//     korvane [--variant CANTON] [--seed 7] [--mode free|match|quick] [--tv] [--size 1280x720] [--full-screen] [--samples 4]
//             [--settings FILE] [--storage FOLDER] [--language en-US]
#include "app/game.h"

int main(int count, char **words) {
    return playGame({}, count, words);
}
