#include "table/round_names.h"

std::string windName(int position) {
    return localised("Playing.Wind_" + std::to_string(position % 4));
}

std::string roundNumberText(int numRound) {
    return localised("Playing.Number_" + std::to_string(numRound % 4));
}
