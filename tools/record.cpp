// record: reads a match record, the text of a resume file, a replay or a report, and prints its record text and its
// upload line. With --rewrite it prints the record again as the game writes it.
#include "foundation/core/build_settings.h"
#include "table/record/battle_data.h"

#include <cstdlib>
#include <iostream>
#include <iterator>
#include <string>

int main(int count, char **words) {
    std::string settingsFile = ASSETS "settings.txt";
    bool rewrite = false;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = words[i];
        if (option == "--rewrite") {
            rewrite = true;
        } else if (option == "--settings" && i + 1 < count) {
            settingsFile = words[++i];
        } else {
            std::cerr << "record [--settings FILE] [--rewrite] < RECORD\n";
            return EXIT_FAILURE;
        }
    }
    const BuildSettings settings = BuildSettings::fromFile(settingsFile);
    BuildSettings::setCurrent(&settings);

    const std::string blob(std::istreambuf_iterator<char>(std::cin), {});
    const BattleData::DecodeResult read = BattleData::decode(blob);
    if (!read.record) {
        std::cerr << "record: " << read.error << '\n';
        return EXIT_FAILURE;
    }
    if (rewrite)
        std::cout << BattleData::encode(*read.record) << '\n';
    else
        std::cout << read.record->ToString() << '\n' << read.record->ToNetString_BattleFinish() << '\n';
    return EXIT_SUCCESS;
}
