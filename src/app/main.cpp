// The program: reads its command line, puts the engine together and opens the table.
//
//     korvane [--variant CANTON] [--seed 7] [--mode free|match|quick] [--tv] [--size 1280x720] [--full-screen] [--samples 4]
//             [--settings FILE] [--storage FOLDER] [--language en-US]
#include "app/game.h"
#include "base/log.h"

#include <cstdlib>
#include <iostream>

int main(int count, char **words) {
    GameChoice choice;
    if (const std::string wrong = choice.read({words + 1, words + count}); !wrong.empty()) {
        std::cerr << "korvane: " << wrong << '\n';
        return EXIT_FAILURE;
    }
    Game game(choice);
    if (!game.ready()) {
        std::cerr << "korvane: there is no window to play in\n";
        return EXIT_FAILURE;
    }
    game.run();
    return EXIT_SUCCESS;
}
