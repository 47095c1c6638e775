// Answers questions about the rules: reads one JSON object from each line of the standard input and prints one for each.
#include "hand/answers.h"

#include <iostream>

constexpr const char *kHelp = R"(hand < QUESTIONS   answers questions about the rules

Each line of the standard input is a question, a JSON object. Its answer is a JSON object on one line of the output:

  {"ask":"shanten","variant":"Korvane","hand":"123456789m5s123p"}
  {"shanten":0}

"ask" is shanten, win, wall, claims, discard or hint. Tiles are digits and a suit letter: m characters, s bamboo, p dots,
z winds and dragons, f flowers. tests/data/hands/ in the source code has examples of all questions.
)";

int main(int count, char **) {
    if (count > 1) {
        std::cout << kHelp;
        return 0;
    }
    for (std::string line; std::getline(std::cin, line);)
        std::cout << answer(line) << std::endl;
}
