// Answers questions about the rules, one JSON object a line on standard input, one answer a line.
#include "hand/answers.h"

#include <iostream>

int main() {
    for (std::string line; std::getline(std::cin, line);)
        std::cout << answer(line) << std::endl;
}
