#include "table/table_words.h"

std::string windName(int position) {
    return Localisation::current().text("Playing.Wind_" + std::to_string(position % 4));
}

std::string handNumber(int numRound) {
    return Localisation::current().text("Playing.Number_" + std::to_string(numRound % 4));
}
