#include "table/table_words.h"

#include "engine/platform/localisation.h"
#include "foundation/core/string_extension.h"

std::string sentence(std::string_view key, std::initializer_list<std::pair<std::string_view, std::string>> places) {
    std::string text = Localisation::current().text(key);
    for (const auto &[place, value] : places)
        text = StringExtension::replaced(text, place, value);
    return text;
}

std::string windName(int position) {
    return Localisation::current().text("Playing.Wind_" + std::to_string(position % 4));
}

std::string handNumber(int numRound) {
    return Localisation::current().text("Playing.Number_" + std::to_string(numRound % 4));
}
