#include "rules/tile_notation.h"

#include "foundation/core/alt_debug.h"

// Reads tiles from a text such as "123m55z": ranks, followed by their suit (m, s, p, z for honours, f for flowers). Appends the
// number of each tile to `output`. The four copies of a kind have different numbers, so `used` counts the copies that are taken.
void parseTenhou(std::string_view text, std::vector<int> &output, std::array<int, 34> &used) {
    constexpr std::string_view kSuits = "mspzf";
    while (!text.empty()) {
        const std::size_t suitPosition = text.find_first_of(kSuits);
        if (suitPosition == text.npos)
            return;
        const int suit = static_cast<int>(kSuits.find(text[suitPosition]));
        for (const char digit : text.substr(0, suitPosition)) {
            if (digit < '1' || digit > '9')
                continue;
            const int kind = suit * 9 + digit - '1'; // 0 to 33: nine for each suit, then the seven honours
            if (suit == 4 || kind > 33) { // a flower; 8z and 9z mean flowers, too
                constexpr int kFirstFlower = 136;
                output.push_back(kFirstFlower + digit - '1');
                continue;
            }
            int &copies = used[kind];
            if (copies == 4) {
                AltDebug::Debug::LogError("Type ", kind, " more than 4 times");
                return;
            }
            output.push_back(kind * 4 + copies++);
        }
        text.remove_prefix(suitPosition + 1);
    }
}
