// Prints a stored match record. kHelp explains the options.
#include "foundation/core/build_settings.h"
#include "table/record/battle_data.h"

#include <cstdlib>
#include <iostream>
#include <iterator>
#include <string>

constexpr const char *kHelp = R"(record [OPTIONS] < FILE   prints a match record: the match as text, and the line that the game uploads to the server

FILE is a replay, a reported match, or the file from which an interrupted match resumes.

  --rewrite          print the record in the stored form instead, as the game would save it
  --settings FILE    the settings file with the keys of the record (default: that of the game)
)";

int main(int count, char **words) {
    std::string settingsFile = ASSETS "settings.txt";
    bool printsStoredForm = false;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = words[i];
        if (option == "--rewrite") {
            printsStoredForm = true;
        } else if (option == "--settings" && i + 1 < count) {
            settingsFile = words[++i];
        } else {
            const bool wantsHelp = option == "--help";
            (wantsHelp ? std::cout : std::cerr) << kHelp;
            return wantsHelp ? EXIT_SUCCESS : EXIT_FAILURE;
        }
    }
    const BuildSettings settings = BuildSettings::fromFile(settingsFile);
    BuildSettings::setCurrent(&settings);

    const std::string stored(std::istreambuf_iterator<char>(std::cin), {});
    const BattleData::DecodeResult decoded = BattleData::decode(stored);
    if (!decoded.record) {
        std::cerr << "record: " << decoded.error << '\n';
        return EXIT_FAILURE;
    }
    if (printsStoredForm)
        std::cout << BattleData::encode(*decoded.record) << '\n';
    else // as text, and the line that the game uploads at the end of a match
        std::cout << decoded.record->ToString() << '\n' << decoded.record->ToNetString_BattleFinish() << '\n';
    return EXIT_SUCCESS;
}
